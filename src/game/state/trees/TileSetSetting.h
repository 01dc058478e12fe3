#pragma once

#include "game/config/records/ContentContainer.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex {

// What the player has of a tile set: the stones collected for it, or all of it.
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
