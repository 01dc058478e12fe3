#include "game/config/records/TileSetEventRecords.h"

#include <algorithm>
#include <chrono>

namespace Corvex {

// Returns the chance to win a butterfly. It changes when the player has collected a certain share of them.
float TilesetEventWrapper::GetWinPropability(int collectedButterflyCount) const {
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
