#include "game/play/controller/SeedChoice.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "engine/core/Enum.h"
#include "engine/core/Log.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/WelcomeWagonManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {
namespace {

// How likely the player should be to win the level, according to its configuration and to their earlier attempts.
struct BaseDifficulty {
    bool alreadyWon = false, retryThresholdReached = false;
    TargetWinChance target;

    // A level gets easier after the player has retried it a certain number of times, the retry threshold. LevelData can also decide
    // at random to use the "zero bucket", which contains boards that were never won in tests.
    explicit BaseDifficulty(LevelData& level) {
        auto& userData = GetPlayer();
        auto& world = userData.GetProgress().GetWorld(userData.GetNonPersistent().GetSelectedWorldId());
        auto& record = world.GetLevels()[level.worldLevelIndex.levelIndex];
        const int threshold = SeedChoice::GetRetryThreshold(level);
        alreadyWon = record.GetMaxScore() > 0;
        retryThresholdReached = threshold >= 0 && record.GetRetries() >= threshold;   // never reached if it is negative
        SeedChoice::Log(fmt::format("retrythreshold reached: {} level retries: {} retrythreshold: {}",
                                    retryThresholdReached, record.GetRetries(), threshold));
        target = level.GetTargetWinChanceForLevel(retryThresholdReached, alreadyWon, /*useZeroBucketProbability=*/true);
    }
};

// Returns by how much a booster raises the chance to win. Players who have already won many levels with this booster get
// less, and finally nothing.
float GetWinChanceGainByBooster(const BoostWinChanceGainDefinition& definition, const std::vector<BoostTypes>& boosters) {
    const auto boost = Engine::FromName<BoostTypes>(definition.boost);
    if (!boost || std::ranges::find(boosters, *boost) == boosters.end()) return 0;
    const int winsWithBooster = GetPlayer().GetProgress().GetLevelsWonWithBoost(*boost);
    const int winsWithDecreasingGain = winsWithBooster - definition.levelCountForMaxGain;
    if (winsWithDecreasingGain < 0) return definition.winChanceGain;
    if (winsWithDecreasingGain >= definition.levelCountForDecreasingGain) return 0;
    const float remainingWins = static_cast<float>(definition.levelCountForDecreasingGain - winsWithDecreasingGain);
    return remainingWins / static_cast<float>(definition.levelCountForDecreasingGain) * definition.winChanceGain;
}

// Returns by how much the amount of gold that the player has changes their chance to win.
float GetWinChanceGainByGold() {
    const auto factors = FindConfigValue([](const ConfigurationDelta& delta) {
        return delta.levelDifficulty ? delta.levelDifficulty->goldFactors
                                     : std::vector<ConfigurationDelta::GoldFactor>();
    });
    const int gold = GetPlayer().GetConsumables().GetGold();
    const auto fits = [gold](const ConfigurationDelta::GoldFactor& factor) {
        return factor.winChanceModification && gold >= factor.minGold.value_or(std::numeric_limits<int>::min()) &&
               gold < factor.maxGold.value_or(std::numeric_limits<int>::max());
    };
    const auto found = std::ranges::find_if(factors, fits);
    return found == factors.end() ? 0 : static_cast<float>(*found->winChanceModification);
}

}  // namespace

// Returns how often the player has to retry the level before it gets easier. A negative number means that it never does.
int SeedChoice::GetRetryThreshold(const LevelData& level) {
    GameConfigurationWrapper& configuration = GetConfiguration();
    const auto* tuning = configuration.GetDifficultyTuningCurve(level.absoluteLevelNumber);
    if (tuning && tuning->retryThreshold) return *tuning->retryThreshold;
    if (!level.IsHard()) return 0;   // reached from the first attempt on
    return configuration.GetLevelRetryInformation(level.absoluteLevelNumber).minRetryCountHard;
}

// Each seed produces a board whose win chance was measured. Chooses a seed with the win chance that the player should have. It
// depends on the level, and on whether they have retried it often enough to make it easier (the "retry threshold"). The tile set
// event and testers set the seed themselves.
SeedChoice SeedChoice::Choose(LevelData& level, const LevelContext& context) {
    SeedChoice choice;
    if (const auto* tileSet = dynamic_cast<const TileSetLevelContext*>(&context)) {
        choice.seed = tileSet->seed;
        choice.retryThresholdReached = true;   // only for analytics: the event has already decided how difficult the level is
        choice.winChance = tileSet->winChance;
        choice.winChanceSource = "tileSetLevelSetUpDifficulty";
    } else if (const auto* endOfContent = dynamic_cast<const EOCLevelContext*>(&context)) {
        const BaseDifficulty base(level);
        choice.retryThresholdReached = base.retryThresholdReached;
        choice.winChance = base.target.winChance / endOfContent->difficultyFactor;
        choice.seed = level.seedIntervals.GetRandomSeedForWinChance(choice.winChance);
        choice.winChanceSource = "EndOfContentLevelSetUpDifficulty";
    } else if (dynamic_cast<const TestLevelContext*>(&context)) {
        choice.seed = context.testSeed;
        choice.winChanceSource = "TestLevelSetUpDifficulty";
    } else {
        // LevelData can decide at random to use the "zero bucket", which contains boards that were never won in tests. It draws
        // twice: for winChance, and again for the board. So boardWinChance can differ from winChance.
        const BaseDifficulty base(level);
        const LevelSeed drawn = level.GetSeedForLevel(base.retryThresholdReached, base.alreadyWon,
                                                      /*useZeroBucketProbability=*/true, base.target.isZeroBucketDrawn);
        choice.seed = drawn.seed;
        choice.retryThresholdReached = base.retryThresholdReached;
        choice.winChance = base.target.winChance;
        choice.zeroBucketDraws = drawn.zeroBucketDraws;   // the results of both draws, for analytics
        choice.winChanceSource = base.target.source;
        choice.boardWinChanceSource = drawn.source;
        choice.boardWinChance = drawn.targetWinChance;
        return choice;
    }
    choice.boardWinChanceSource = choice.winChanceSource;
    choice.boardWinChance = choice.winChance;
    return choice;
}

// Replaces the board if the player's boosters or gold change the chance to win, or if they have returned after a long absence
// ("welcome wagon"). Even if the board can't be replaced, winChanceChange is stored for analytics.
void SeedChoice::ModifyWinChance(const LevelData& level, const LevelContext& context) {
    const auto wagon = DataFramework::Get<WelcomeWagonManager>();
    welcomeWagonActive = wagon->IsActive();
    const auto add = [this](float gain, const char* reason) {
        winChanceChange += gain;
        if (gain != 0) Log(fmt::format("{:.2f} % due to {}", gain * 100, reason));
    };
    if (welcomeWagonActive) add(wagon->GetAdditionalWinChance(), "welcome wagon");
    for (const auto& definition : GetConfiguration().boostWinChanceChanges) {
        add(GetWinChanceGainByBooster(definition, context.boosts), "booster gain");
    }
    add(GetWinChanceGainByGold(), "gold factor");
    const bool isSetByTester = dynamic_cast<const TestLevelContext*>(&context) != nullptr;
    const bool isSetByExperiment = level.HasLevelSeedsAdjustment();   // an experiment has seeds of its own for this level
    if (isSetByTester || isSetByExperiment) return;

    isModifiable = true;   // for analytics
    if (winChanceChange == 0) return;
    seed = level.GetSeedForWinChance(std::clamp(winChance + winChanceChange, 0.0f, 1.0f));
    boardWinChanceSource = winChanceSource;
    boardWinChance = winChance;   // without winChanceChange, which analytics adds
}

void SeedChoice::Log(const std::string& reason) {
    if (logsDecisions) Engine::Log::Info("{}", reason);
}

// Logs why this board was chosen: the win chance that was measured for its seed, the one that the player should have, and how
// boosters, gold and a long absence have changed it. `boardWinChance` is the chance for which LevelData has chosen the board.
void SeedChoice::LogDecision() const {
    if (!logsDecisions) return;
    Engine::Log::Info("Seed {} with win chance {:.2f}: wanted {:.2f} ({}), changed by {:+.2f}; then {:.2f} ({}). "
                      "Zero bucket drawn: {}; retry threshold reached: {}",
                      seed.seed, seed.winChance, winChance, winChanceSource, winChanceChange, boardWinChance,
                      boardWinChanceSource, zeroBucketDraws, retryThresholdReached);
}

}  // namespace Corvex::Zuzivaz
