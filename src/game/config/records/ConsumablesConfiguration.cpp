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

// Players who find no more matching tiles can buy a shuffle. Returns the chance that they can win the level after it. 1 means that
// they certainly can. `continueCount` is the number of shuffles they have bought in this level (at least 1). Each improves it.
float ShuffleConfiguration::GetCurrentWinChance(int absoluteLevelIndex, int continueCount) const {
    if (chances.empty()) return 1;
    // Each entry is for all levels from a certain one on, until another entry begins. Finds the entry for this level.
    const Chance* chanceForLevel = nullptr;
    for (const Chance& chance : chances) {
        if (chance.minAbsoluteLevelIndex > absoluteLevelIndex) continue;
        const bool isCloser = !chanceForLevel || chance.minAbsoluteLevelIndex > chanceForLevel->minAbsoluteLevelIndex;
        if (isCloser) chanceForLevel = &chance;
    }
    if (chanceForLevel) return chanceForLevel->winChance * static_cast<float>(continueCount);
    Engine::Log::Warning("No chance definition for absoluteLevelIndex {}", absoluteLevelIndex);
    return 1;
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<Corvex::ConsumablesConfiguration>();
