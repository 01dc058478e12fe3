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

// Returns the probability that a shuffled board can be solved completely, which is certain from 1 on. It depends on how far the
// player has come in the game, and increases with each shuffle in the level. `continueCount` is the number of these shuffles,
// including this one.
float ShuffleConfiguration::GetCurrentWinChance(int absoluteLevelIndex, int continueCount) const {
    if (chances.empty()) return 1;
    const Chance* chanceForLevel = nullptr;
    for (const Chance& chance : chances) {
        if (chance.minAbsoluteLevelIndex > absoluteLevelIndex) continue;
        if (!chanceForLevel || chance.minAbsoluteLevelIndex > chanceForLevel->minAbsoluteLevelIndex) chanceForLevel = &chance;
    }
    if (chanceForLevel) return chanceForLevel->winChance * static_cast<float>(continueCount);
    Engine::Log::Warning("No chance definition for absoluteLevelIndex {}", absoluteLevelIndex);
    return 1;
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<Corvex::ConsumablesConfiguration>();
