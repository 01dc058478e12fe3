#include <algorithm>

#include <fmt/format.h>

#include "engine/core/Random.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/IBoardHost.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"

// The part of LevelData that decides how difficult a level is for the player, and chooses a matching seed.
namespace Corvex::Zuzivaz {

const DifficultyForLevel* LevelData::GetTuning() const {
    const IBoardHost* host = IBoardHost::Get();
    return host ? host->GetConfiguration().GetDifficultyTuningCurve(absoluteLevelNumber) : nullptr;
}

bool LevelData::IsHard() const {
    const DifficultyForLevel* tuning = GetTuning();
    return tuning ? tuning->isHard.value_or(isHard) : isHard;
}

bool LevelData::IsMarkedHard() const {
    const DifficultyForLevel* tuning = GetTuning();
    return tuning ? tuning->isMarkedHard.value_or(isMarkedHard) : isMarkedHard;
}

// Replaces the level's own difficulty with the one from the configuration. The level keeps the new values, because LevelTracking
// reports them to analytics. zeroBucketProbability is how often players get a board that nobody won in tests.
void LevelData::ApplyConfiguration() {
    const IBoardHost* host = IBoardHost::Get();
    if (const DifficultyParamsEvent* params = host ? host->GetDifficultyParams() : nullptr) {
        zeroBucketProbability = params->zeroBucketProb;
        normalLevelDifficultyModifier = params->normalLevelModifier;
    }
    if (const DifficultyForLevel* tuning = GetTuning()) {
        curveValue = tuning->difficultyTarget.value_or(curveValue);
        zeroBucketProbability = tuning->zeroBucketProb.value_or(zeroBucketProbability);
    }
}

// Decides how likely the player should be to win. Hard levels can begin with boards that nobody won in tests, until the player has
// lost often enough or has won the level. The "zero bucket" contains such boards, too: any level can use it with a certain
// probability, unless `useZeroBucketProbability` is false.
TargetWinChance LevelData::GetTargetWinChanceForLevel(bool retryThresholdReached, bool alreadyWon,
                                                      bool useZeroBucketProbability) {
    ApplyConfiguration();
    TargetWinChance target;
    if (!IsHard()) {
        target = {.winChance = curveValue + normalLevelDifficultyModifier, .source = "unifiedCurve + normal level modifier"};
    } else if (retryThresholdReached || alreadyWon) {
        target = {.winChance = curveValue, .source = "unifiedCurve"};
    } else {
        target = {.winChance = 0, .source = "HardAndNotReachedThreshold"};
    }
    if (IBoardHost* host = IBoardHost::Get()) {
        // An event's super booster can raise the chance. This call also marks the booster as active in this level, even if the zero
        // bucket is drawn below, because the booster makes bombs stronger, too.
        target.winChance = std::max(target.winChance + host->DrawSuperBoosterDifficultyModifier(), 0.f);
    }
    if (Engine::Random::Value() < zeroBucketProbability && useZeroBucketProbability) {
        return {.winChance = 0, .isZeroBucketDrawn = true, .source = "zeroBucketDrawn"};
    }
    if (!SeedIntervals::IsZeroWinChance(target.winChance)) target.winChance = std::clamp(target.winChance, 0.01f, 1.f);
    return target;
}

// Chooses the seed for a level on the map, so that the player has the target chance to win. Players in an experiment
// (HasLevelSeedsAdjustment) only get certain seeds. A random draw can set the target chance to zero, which leads to the "zero
// bucket": boards that nobody won in tests. The caller has called GetTargetWinChanceForLevel() before, to add the effect of
// boosters to its result, so there was an earlier draw. Analytics gets the results of both.
LevelSeed LevelData::GetSeedForLevel(bool retryThresholdReached, bool alreadyWon, bool useZeroBucketProbability,
                                     bool earlierZeroBucketDraw) {
    const TargetWinChance target =
        GetTargetWinChanceForLevel(retryThresholdReached, alreadyWon, useZeroBucketProbability);
    LevelSeed result = {.zeroBucketDraws = fmt::format("{:d},{:d}", earlierZeroBucketDraw, target.isZeroBucketDrawn),
                        .targetWinChance = target.winChance};
    if (HasLevelSeedsAdjustment()) {
        const auto adjustment =
            Extension::GenericEnumerableExtensions::Random(levelSeedsAdjustment.seedsAdjustmentList);
        result.seed = seedIntervals.GetSeed(adjustment.seed);
        result.seed.seed = adjustment.seed;   // GetSeed() returns an empty Seed if the level doesn't contain this one
        result.seed.winChance = adjustment.winRate;
        result.source = "None";
    } else {
        result.seed = GetSeedForWinChance(target.winChance);
        result.source = target.source;
    }
    return result;
}

bool LevelData::HasLevelSeedsAdjustment() const {
    const IBoardHost* host = IBoardHost::Get();
    return host && host->IsInLevelDifficultyExperiment() && !levelSeedsAdjustment.seedsAdjustmentList.empty();
}

}  // namespace Corvex::Zuzivaz
