#pragma once

#include "game/config/records/ContentContainer.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex {

// The player's progress for a tile set: the number of collected pieces, or the whole set.
class TileSetSetting : public Setting<> {
public:
    explicit TileSetSetting(bool isOwned = false) : owned("owned", isOwned) { AddSyncedSettings(owned, count); }

    PROPERTY(bool, Owned, owned)
    PROPERTY(int, Count, count)

    void UpdateData(const ContentContainer::TileSet& tileSet) {
        if (tileSet.tileSetId == 0) SetOwned(true);
        if (GetOwned()) SetCount(tileSet.GetGoal());
    }
    void ResetEvent() { count.Reset(); }

private:
    Setting<bool> owned;
    Setting<int> count{"count", 0};
};

}  // namespace Corvex
