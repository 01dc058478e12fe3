#pragma once

#include <algorithm>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Collected pieces of tile sets, in the format of older versions. Only used to convert them.
class TileSetCollectionSetting : public IndexedSetting {
public:
    TileSetCollectionSetting() {
        AddSyncedSettings(collectedCount, collectionGoal, tileSetId, daysLeft);
        AddSetting(active);
    }

    int GetCollectedCount() const { return collectedCount.GetValue(); }
    void SetCollectedCount(int count) { collectedCount.SetValue(std::min(count, GetCollectionGoal())); }
    PROPERTY(int, CollectionGoal, collectionGoal)
    PROPERTY(int, TileSetId, tileSetId)
    bool IsAssigned() const { return GetTileSetId() != -1; }

private:
    Setting<int> collectedCount{"collectedCount", 0};
    Setting<int> collectionGoal{"collectionGoal", 0};
    Setting<int> tileSetId{"tileSetId", -1};
    Setting<int> daysLeft{"daysLeft", -1};
    Setting<bool> active{"active", false};
};

}  // namespace Corvex
