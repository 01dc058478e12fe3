#pragma once

#include <optional>

#include "game/foundation/settings/Setting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// The city and level that the player has chosen on the maps. It is never saved.
class UserNonPersistent : public Setting<> {
public:
    UserNonPersistent();

    PROPERTY(int, SelectedWorldId, worldIndex)
    PROPERTY(int, SelectedLevelIndex, levelIndex)
    WorldLevelIndex GetSelectedWorldLevelIndex() const { return {GetSelectedWorldId(), GetSelectedLevelIndex()}; }

    int selectedTileSetId = 0;                                // that the next board is built of
    std::optional<WorldLevelIndex> addressableWorldLevelIndex;   // whose city has to stay loaded

private:
    Setting<int> worldIndex{"worldIndex", 0};
    Setting<int> levelIndex{"levelIndex", 0};
};

}  // namespace Corvex
