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
        auto& cityOnMap = userData.GetProgress().GetWorld(userData.GetNonPersistent().GetSelectedWorldId());
        auto& record = cityOnMap.GetLevels()[level.worldLevelIndex.levelIndex];
        const int threshold = SeedChoice::GetRetryThreshold(level);
        alreadyWon = record.GetMaxScore() > 0;
        retryThresholdReached = threshold >= 0 && record.GetRetries() >= threshold;   // never reached if it is negative
        SeedChoice::Log(fmt::format("retrythreshold reached: {} level retries: {} retrythreshold: {}",
                                    retryThresholdReached, record.GetRetries(), threshold));
        target = level.DrawTargetWinChance(retryThresholdReached, alreadyWon, /*useZeroBucketProbability=*/true);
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

// Returns how much is added to the player's chance to win because of their amount of gold. The configuration defines this value for
// certain ranges of gold. It can be negative.
float GetWinChanceGainByGold() {
    const auto factors = FindConfigValue([](const ConfigurationDelta& delta) {
        return delta.levelDifficulty ? delta.levelDifficulty->goldFactors
                                     : std::vector<ConfigurationDelta::GoldFactor>();
    });
    const int gold = GetPlayer().GetConsumables().GetGold();
    const auto isForThisAmount = [gold](const ConfigurationDelta::GoldFactor& factor) {
        return factor.winChanceModification && gold >= factor.minGold.value_or(std::numeric_limits<int>::min()) &&
               gold < factor.maxGold.value_or(std::numeric_limits<int>::max());
    };
    const auto found = std::ranges::find_if(factors, isForThisAmount);
    return found == factors.end() ? 0 : static_cast<float>(*found->winChanceModification);
}

// Chooses the board for a level of a city. How likely the player should be to win is partly random, and is drawn twice. The second
// draw decides about this board. ConsiderBoostersAndGold() may replace the board later, and then uses the first draw.
SeedChoice ChooseForCity(LevelData& level) {
    const BaseDifficulty firstDraw(level);
    const LevelSeed secondDraw = level.GetSeedForLevel(firstDraw.retryThresholdReached, firstDraw.alreadyWon,
                                                       /*useZeroBucketProbability=*/true, firstDraw.target.isZeroBucketDrawn);
    SeedChoice choice;
    choice.retryThresholdReached = firstDraw.retryThresholdReached;
    choice.wantedWinChance = firstDraw.target.winChance;
    choice.wantedWinChanceSource = firstDraw.target.source;
    choice.seed = secondDraw.seed;
    choice.baseWinChance = secondDraw.targetWinChance;
    choice.baseWinChanceSource = secondDraw.source;
    choice.zeroBucketDraws = secondDraw.zeroBucketDraws;   // for analytics: which draws demanded a board that nobody won in tests
    return choice;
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

// Chooses the seed of a level. Each seed produces a board whose win chance was measured, so the seed decides how difficult the
// level is. The tile set event and testers bring their own seeds. In the Lantern Festival, after the end of content, levels are
// harder than in cities by a factor.
SeedChoice SeedChoice::Choose(LevelData& level, const LevelContext& context) {
    SeedChoice choice;
    if (const auto* tileSet = dynamic_cast<const TileSetLevelContext*>(&context)) {
        choice.seed = tileSet->seed;
        // Only for analytics. In cities, it means that the player has lost often enough to get an easier board.
        choice.retryThresholdReached = true;
        choice.wantedWinChance = tileSet->winChance;
        choice.wantedWinChanceSource = "tileSetLevelSetUpDifficulty";
    } else if (const auto* endOfContent = dynamic_cast<const EOCLevelContext*>(&context)) {
        const BaseDifficulty base(level);
        choice.retryThresholdReached = base.retryThresholdReached;
        choice.wantedWinChance = base.target.winChance / endOfContent->difficultyFactor;
        choice.seed = level.seedIntervals.GetRandomSeedForWinChance(choice.wantedWinChance);
        choice.wantedWinChanceSource = "EndOfContentLevelSetUpDifficulty";
    } else if (dynamic_cast<const TestLevelContext*>(&context)) {
        choice.seed = context.testSeed;
        choice.wantedWinChanceSource = "TestLevelSetUpDifficulty";
    } else {
        return ChooseForCity(level);
    }
    choice.baseWinChance = choice.wantedWinChance;   // they only differ in cities, where the win chance is decided twice
    choice.baseWinChanceSource = choice.wantedWinChanceSource;
    return choice;
}

// Replaces the board if the player's boosters or gold change the chance to win, or if they have returned after a long absence
// ("welcome wagon"). Even if the board can't be replaced, winChanceChange is stored for analytics.
void SeedChoice::ConsiderBoostersAndGold(const LevelData& level, const LevelContext& context) {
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
    // baseWinChance is the chance that the board is chosen for, without winChanceChange. wantedWinChance can differ from it until
    // now, because ChooseForCity() draws the chance twice.
    baseWinChance = wantedWinChance;
    baseWinChanceSource = wantedWinChanceSource;
    seed = level.GetSeedForWinChance(std::clamp(baseWinChance + winChanceChange, 0.0f, 1.0f));
}

void SeedChoice::Log(const std::string& reason) {
    if (logsDecisions) Engine::Log::Info("{}", reason);
}

// Logs which board was chosen, and why, for example:
// "Seed 7 with win chance 0.58: wanted 0.50 (unifiedCurve), changed by +0.10; then 0.50 (unifiedCurve). Zero bucket drawn: …"
// Here, the player should win with a chance of 0.5, and boosters add 0.1. So the board was chosen for a chance of 0.6. The "zero
// bucket" contains boards that nobody won in tests. After a number of retries, the "retry threshold", levels get easier.
void SeedChoice::LogDecision() const {
    if (!logsDecisions) return;
    const std::string board = fmt::format("Seed {} with win chance {:.2f}", seed.seed, seed.winChance);   // measured in tests
    const std::string wantedChance =
        fmt::format("wanted {:.2f} ({}), changed by {:+.2f}", wantedWinChance, wantedWinChanceSource, winChanceChange);
    const std::string baseChance = fmt::format("then {:.2f} ({})", baseWinChance, baseWinChanceSource);
    Engine::Log::Info("{}: {}; {}. Zero bucket drawn: {}; retry threshold reached: {}", board, wantedChance, baseChance,
                      zeroBucketDraws, retryThresholdReached);
}

}  // namespace Corvex::Zuzivaz
