#include "game/config/records/TileSetEventRecords.h"

#include <algorithm>
#include <chrono>

namespace Corvex {

// Returns the chance to win a butterfly, from 0 to 1. `difficulties` lists the chances, and for each of them the share of all
// butterflies that the player must have collected before it applies.
float TilesetEventWrapper::GetWinChance(int collectedButterflyCount) const {
    const float collectedShare = static_cast<float>(collectedButterflyCount) / static_cast<float>(butterflyAmount);
    const auto& [chances, minProgress] = difficulties;
    float chance = 0;
    for (std::size_t i = 0; i < std::min(chances.size(), minProgress.size()) && minProgress[i] <= collectedShare; ++i) {
        chance = static_cast<float>(chances[i]);
    }
    return chance;
}

void TileSetEventConfigurationWrapper::InitEvents() {
    isInitialized = true;
    initialCreationDate = Engine::UtcTime(std::chrono::milliseconds(creationDate));
}

}  // namespace Corvex
