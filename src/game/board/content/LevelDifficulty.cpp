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
namespace {

// Returns how likely players should be to win the level, before events and chance change this. A hard level begins with boards that
// nobody has won in tests. It gets easier when the player has lost it several times, or won it. `source` is for analytics.
TargetWinChance GetBasicWinChance(const LevelData& level, bool isMadeEasier) {
    if (!level.IsHard()) {
        return {.winChance = level.curveValue + level.normalLevelDifficultyModifier,
                .source = "unifiedCurve + normal level modifier"};
    }
    if (isMadeEasier) return {.winChance = level.curveValue, .source = "unifiedCurve"};
    return {.winChance = 0, .source = "HardAndNotReachedThreshold"};
}

}  // namespace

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

// Each level says how difficult it is. The configuration from the server can replace this, for all levels or for a single one.
void LevelData::ApplyConfiguration() {
    const IBoardHost* host = IBoardHost::Get();   // null if a tool runs instead of the game
    const DifficultyParamsEvent* forAllLevels = host ? host->GetDifficultyParams() : nullptr;
    if (forAllLevels) {
        zeroBucketProbability = forAllLevels->zeroBucketProb;   // how often players get a board that nobody has won in tests
        normalLevelDifficultyModifier = forAllLevels->normalLevelModifier;
    }
    if (const DifficultyForLevel* forThisLevel = GetTuning()) {
        curveValue = forThisLevel->difficultyTarget.value_or(curveValue);   // how likely players should be to win
        zeroBucketProbability = forThisLevel->zeroBucketProb.value_or(zeroBucketProbability);
    }
}

// Decides how likely the player should be to win the level that they are starting, from 0 to 1. The game then chooses a board for
// which tests have shown this chance. `retryThresholdReached` means that they have lost a hard level so often that it gets easier.
TargetWinChance LevelData::DrawTargetWinChance(bool retryThresholdReached, bool alreadyWon, bool useZeroBucketProbability) {
    ApplyConfiguration();   // the server can change the difficulty of this level
    TargetWinChance target = GetBasicWinChance(*this, /*isMadeEasier=*/retryThresholdReached || alreadyWon);
    if (IBoardHost* host = IBoardHost::Get()) {
        // In an event, players can get a "super booster", which makes levels easier and bombs stronger. This call activates it, so
        // it is necessary even if the chance is set to 0 below.
        target.winChance = std::max(target.winChance + host->ActivateSuperBoosterAndDrawWinChanceGain(), 0.f);
    }
    // Now and then, the player gets a board that nobody has won in tests. These boards are the "zero bucket".
    const bool isZeroBucketDrawn = Engine::Random::Value() < zeroBucketProbability && useZeroBucketProbability;
    if (isZeroBucketDrawn) return {.winChance = 0, .isZeroBucketDrawn = true, .source = "zeroBucketDrawn"};

    // A chance of 0 asks for a board of the zero bucket, for example in a hard level. Other chances can't fall that low.
    const bool isForZeroBucket = SeedIntervals::IsZeroWinChance(target.winChance);
    if (!isForZeroBucket) target.winChance = std::clamp(target.winChance, 0.01f, 1.f);
    return target;
}

// Chooses the board for the level that the player is starting. A board is built from a number, its seed. Tests have shown how often
// the board of each seed is won, so this function takes a seed that is as difficult as the level should be.
LevelSeed LevelData::GetSeedForLevel(bool retryThresholdReached, bool alreadyWon, bool useZeroBucketProbability,
                                     bool earlierZeroBucketDraw) {
    const TargetWinChance target = DrawTargetWinChance(retryThresholdReached, alreadyWon, useZeroBucketProbability);
    LevelSeed result;
    result.targetWinChance = target.winChance;
    // Now and then, the player gets a board from the "zero bucket", which nobody has won in tests. DrawTargetWinChance() decides
    // that at random. The caller has already called it once before, so analytics gets the results of both calls.
    result.zeroBucketDraws = fmt::format("{:d},{:d}", earlierZeroBucketDraw, target.isZeroBucketDrawn);

    const bool isInExperiment = HasLevelSeedsAdjustment();
    if (!isInExperiment) {
        result.seed = GetSeedForWinChance(target.winChance);
        result.source = target.source;
        return result;
    }
    // Players in the experiment get one of its own seeds, for which it also knows the chance to win.
    const auto chosen = Extension::GenericEnumerableExtensions::Random(levelSeedsAdjustment.seedsAdjustmentList);
    result.seed = seedIntervals.GetSeed(chosen.seed);   // the other results of the tests, if the level knows this seed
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
