#include "game/config/records/ConsumablesConfiguration.h"

#include "engine/core/Log.h"
#include "game/config/GameConfigBehaviour.h"

namespace Corvex {

float ConsumablesConfiguration::GetStormBoostClearPercentage() const {
    return FindConfigValue(&ConfigurationDelta::stormBoostClearPercentage).value_or(0);
}

int ConsumablesConfiguration::GetStormBoostPreserveMatchesCount() const {
    return FindConfigValue(&ConfigurationDelta::stormBoostPreserveMatchesCount).value_or(0);
}

float ShuffleConfiguration::GetCurrentWinChance(int absoluteLevelIndex, int continueCount) const {
    if (chances.empty()) return 1;
    const Chance* latest = nullptr;
    for (const Chance& chance : chances) {
        if (chance.minAbsoluteLevelIndex > absoluteLevelIndex) continue;
        if (!latest || chance.minAbsoluteLevelIndex > latest->minAbsoluteLevelIndex) latest = &chance;
    }
    if (latest) return latest->winChance * static_cast<float>(continueCount);
    Engine::Log::Warning("No chance definition for absoluteLevelIndex {}", absoluteLevelIndex);
    return 1;
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<Corvex::ConsumablesConfiguration>();
