#include "game/config/records/TileSetEventRecords.h"

#include <algorithm>
#include <chrono>

namespace Corvex {

float TilesetEventWrapper::GetWinPropability(int collectedButterflyCount) const {
    const float progress = static_cast<float>(collectedButterflyCount) / static_cast<float>(butterflyAmount);
    const auto& [chances, steps] = difficulties;
    float chance = 0;
    for (std::size_t i = 0; i < std::min(chances.size(), steps.size()) && steps[i] <= progress; ++i) {
        chance = static_cast<float>(chances[i]);
    }
    return chance;
}

void TileSetEventConfigurationWrapper::InitEvents() {
    isInitialized = true;
    initialCreationDate = Engine::UtcTime(std::chrono::milliseconds(creationDate));
}

}  // namespace Corvex
