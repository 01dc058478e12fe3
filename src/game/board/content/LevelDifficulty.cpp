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

// Decides how likely the player should be to win the level that they are starting. Part of this is random. `retryThresholdReached`
// means that they have lost a hard level so often that it gets easier.
TargetWinChance LevelData::DrawTargetWinChance(bool retryThresholdReached, bool alreadyWon, bool useZeroBucketProbability) {
    ApplyConfiguration();   // the server can change the difficulty of this level
    TargetWinChance target;
    if (!IsHard()) {
        target = {.winChance = curveValue + normalLevelDifficultyModifier, .source = "unifiedCurve + normal level modifier"};
    } else if (retryThresholdReached || alreadyWon) {
        target = {.winChance = curveValue, .source = "unifiedCurve"};
    } else {
        target = {.winChance = 0, .source = "HardAndNotReachedThreshold"};
    }
    if (IBoardHost* host = IBoardHost::Get()) {
        // An event can give the player a super booster, which raises the chance in all levels, also from 0 in a hard level. It
        // makes bombs stronger, too. So this call activates it in any case, even if the chance is set to 0 below.
        target.winChance = std::max(target.winChance + host->ActivateSuperBoosterAndDrawWinChanceGain(), 0.f);
    }
    // The "zero bucket" contains boards that nobody won in tests. Any level can use one of them with a certain probability.
    if (Engine::Random::Value() < zeroBucketProbability && useZeroBucketProbability) {
        return {.winChance = 0, .isZeroBucketDrawn = true, .source = "zeroBucketDrawn"};
    }
    if (!SeedIntervals::IsZeroWinChance(target.winChance)) target.winChance = std::clamp(target.winChance, 0.01f, 1.f);
    return target;
}

// Chooses the seed from which the level's board is built, so that the player is as likely to win as intended. Now and then, they
// get a board that nobody won in tests: one of the "zero bucket". Players in an experiment get one of the experiment's seeds.
LevelSeed LevelData::GetSeedForLevel(bool retryThresholdReached, bool alreadyWon, bool useZeroBucketProbability,
                                     bool earlierZeroBucketDraw) {
    const TargetWinChance target = DrawTargetWinChance(retryThresholdReached, alreadyWon, useZeroBucketProbability);
    LevelSeed result;
    // The caller has drawn a chance before, which only counts if the player's boosters or gold change the difficulty. Analytics
    // gets the results of both draws, also in an experiment.
    result.targetWinChance = target.winChance;
    result.zeroBucketDraws = fmt::format("{:d},{:d}", earlierZeroBucketDraw, target.isZeroBucketDrawn);

    const bool isInExperiment = HasLevelSeedsAdjustment();
    if (!isInExperiment) {
        result.seed = GetSeedForWinChance(target.winChance);
        result.source = target.source;
        return result;
    }
    const auto chosen = Extension::GenericEnumerableExtensions::Random(levelSeedsAdjustment.seedsAdjustmentList);
    result.seed = seedIntervals.GetSeed(chosen.seed);   // empty if the level's own list lacks this seed
    result.seed.seed = chosen.seed;
    result.seed.winChance = chosen.winRate;
    result.source = "None";   // the target had no influence on the seed
    return result;
}

bool LevelData::HasLevelSeedsAdjustment() const {
    const IBoardHost* host = IBoardHost::Get();
    return host && host->IsInLevelDifficultyExperiment() && !levelSeedsAdjustment.seedsAdjustmentList.empty();
}

}  // namespace Corvex::Zuzivaz
