#pragma once

#include <optional>

#include "game/foundation/settings/Setting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// The city and the level that the player has selected on the maps. Not saved.
class UserNonPersistent : public Setting<> {
public:
    UserNonPersistent();

    PROPERTY(int, SelectedWorldId, worldIndex)
    PROPERTY(int, SelectedLevelIndex, levelIndex)
    WorldLevelIndex GetSelectedWorldLevelIndex() const { return {GetSelectedWorldId(), GetSelectedLevelIndex()}; }

    int selectedTileSetId = 0;                                // used for the next board
    std::optional<WorldLevelIndex> addressableWorldLevelIndex;   // the city of this level has to stay loaded

private:
    Setting<int> worldIndex{"worldIndex", 0};
    Setting<int> levelIndex{"levelIndex", 0};
};

}  // namespace Corvex
