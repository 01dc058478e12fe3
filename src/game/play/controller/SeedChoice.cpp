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

struct Difficulty {
    bool alreadyWon = false;              // the player has won this level before
    bool retryThresholdReached = false;   // the player has retried this level often enough to get an easier board
    TargetWinChance target;               // how likely the player should be to win
};

// Decides how likely the player should be to win the level that they are starting. This depends on their earlier attempts, and is
// partly random. The game then looks for a board that was won about as often in tests.
Difficulty DrawDifficulty(LevelData& level) {
    auto& userData = GetPlayer();
    auto& cityOnMap = userData.GetProgress().GetWorld(userData.GetNonPersistent().GetSelectedWorldId());
    auto& record = cityOnMap.GetLevels()[level.worldLevelIndex.levelIndex];
    const int threshold = SeedChoice::GetRetryThreshold(level);
    const bool canGetEasier = threshold >= 0;
    Difficulty difficulty;
    difficulty.alreadyWon = record.GetMaxScore() > 0;
    difficulty.retryThresholdReached = canGetEasier && record.GetRetries() >= threshold;
    SeedChoice::Log(fmt::format("retrythreshold reached: {} level retries: {} retrythreshold: {}",
                                difficulty.retryThresholdReached, record.GetRetries(), threshold));
    // The "zero bucket" contains boards that were never won in tests. Now and then, a level uses one of them.
    difficulty.target = level.DrawTargetWinChance(difficulty.retryThresholdReached, difficulty.alreadyWon,
                                                  /*useZeroBucketProbability=*/true);
    return difficulty;
}

// If the player uses a booster, the game also gives them an easier board. Returns by how much this raises their chance to win. The
// more levels they have won with this booster, the less help they get, and finally none.
float GetWinChanceGainByBooster(const BoostWinChanceGainDefinition& definition, const std::vector<BoostTypes>& boosters) {
    const auto booster = Engine::FromName<BoostTypes>(definition.boost);
    const bool isUsed = booster && std::ranges::find(boosters, *booster) != boosters.end();
    if (!isUsed) return 0;
    const int wins = GetPlayer().GetProgress().GetLevelsWonWithBoost(*booster);
    if (wins < definition.levelCountForMaxGain) return definition.winChanceGain;
    // From now on, the gain falls with each win, until it is 0.
    const int winsUntilZero = definition.levelCountForMaxGain + definition.levelCountForDecreasingGain - wins;
    if (winsUntilZero <= 0) return 0;
    const float share = static_cast<float>(winsUntilZero) / static_cast<float>(definition.levelCountForDecreasingGain);
    return share * definition.winChanceGain;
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

// The game gives players an easier board if they use boosters, or if they have returned after a long absence ("welcome wagon"). For
// players with a certain amount of gold, the configuration can make boards easier or harder. Returns how much all of this adds to
// the player's chance to win. The result can be negative.
float GetWinChanceChange(const std::vector<BoostTypes>& boosters, bool isWelcomeWagonActive) {
    float change = 0;
    const auto add = [&change](float gain, const char* reason) {
        change += gain;
        if (gain != 0) SeedChoice::Log(fmt::format("{:.2f} % due to {}", gain * 100, reason));
    };
    if (isWelcomeWagonActive) add(DataFramework::Get<WelcomeWagonManager>()->GetAdditionalWinChance(), "welcome wagon");
    for (const auto& definition : GetConfiguration().boostWinChanceChanges) {
        add(GetWinChanceGainByBooster(definition, boosters), "booster gain");
    }
    add(GetWinChanceGainByGold(), "gold factor");
    return change;
}

// Chooses the board for a level of a city. The game decides how likely the player should be to win, and looks for a matching board.
// The decision is partly random. It is made twice, and analytics gets both results. The board is chosen for the second result. The
// first result is only used if boosters or gold change the difficulty: then ConsiderBoostersAndGold() chooses another board for it.
SeedChoice ChooseForCity(LevelData& level) {
    const Difficulty firstDraw = DrawDifficulty(level);
    const LevelSeed secondDraw = level.GetSeedForLevel(firstDraw.retryThresholdReached, firstDraw.alreadyWon,
                                                       /*useZeroBucketProbability=*/true, firstDraw.target.isZeroBucketDrawn);
    SeedChoice choice;
    choice.seed = secondDraw.seed;   // the board is built from this number
    choice.baseWinChance = secondDraw.targetWinChance;
    choice.baseWinChanceSource = secondDraw.source;
    choice.wantedWinChance = firstDraw.target.winChance;
    choice.wantedWinChanceSource = firstDraw.target.source;
    // These two are for analytics. The "zero bucket" contains boards that were never won in tests.
    choice.retryThresholdReached = firstDraw.retryThresholdReached;
    choice.zeroBucketDraws = secondDraw.zeroBucketDraws;
    return choice;
}

// Stores how likely the player should be to win. `source` tells analytics what has decided that. Only levels of cities can have two
// different values, see ChooseForCity().
void SetWinChance(SeedChoice& choice, float winChance, const char* source) {
    choice.wantedWinChance = choice.baseWinChance = winChance;
    choice.wantedWinChanceSource = choice.baseWinChanceSource = source;
}

// Chooses the board for a level of the Lantern Festival, which follows the last city. There, levels are harder than in cities, by a
// factor.
SeedChoice ChooseForFestival(LevelData& level, float difficultyFactor) {
    const Difficulty usualDifficulty = DrawDifficulty(level);
    SeedChoice choice;
    choice.retryThresholdReached = usualDifficulty.retryThresholdReached;   // for analytics
    SetWinChance(choice, usualDifficulty.target.winChance / difficultyFactor, "EndOfContentLevelSetUpDifficulty");
    choice.seed = level.seedIntervals.GetRandomSeedForWinChance(choice.wantedWinChance);
    return choice;
}

// For the event in which players win new tile sets. It has already chosen the seed, which decides about the board.
SeedChoice UseSeedOfEvent(const TileSetLevelContext& event) {
    SeedChoice choice;
    choice.seed = event.seed;
    choice.retryThresholdReached = true;   // only for analytics; retries make no difference in this event
    SetWinChance(choice, event.winChance, "tileSetLevelSetUpDifficulty");
    return choice;
}

// For levels that a tester starts with a certain seed.
SeedChoice UseSeedOfTester(const Seed& seed) {
    SeedChoice choice;
    choice.seed = seed;
    SetWinChance(choice, /*winChance=*/0, "TestLevelSetUpDifficulty");   // the board wasn't chosen for a certain chance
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

// Called when a level starts. Each level has many boards, and each board has a number, its seed. Tests have measured how often each
// board is won. So by choosing a seed, the game decides how difficult the level is.
SeedChoice SeedChoice::Choose(LevelData& level, const LevelContext& context) {
    if (const auto* event = dynamic_cast<const TileSetLevelContext*>(&context)) return UseSeedOfEvent(*event);
    // "EOC" means "end of content": the Lantern Festival, which follows the last city.
    if (const auto* festival = dynamic_cast<const EOCLevelContext*>(&context)) {
        return ChooseForFestival(level, festival->difficultyFactor);
    }
    if (dynamic_cast<const TestLevelContext*>(&context)) return UseSeedOfTester(context.testSeed);
    return ChooseForCity(level);
}

// Called when a board has been chosen for a level. The player's boosters and gold can change how likely they should be to win. Then
// this function chooses another board.
void SeedChoice::ConsiderBoostersAndGold(const LevelData& level, const LevelContext& context) {
    welcomeWagonActive = DataFramework::Get<WelcomeWagonManager>()->IsActive();   // levels are easier after a long absence
    winChanceChange = GetWinChanceChange(context.boosts, welcomeWagonActive);
    const bool isSetByTester = dynamic_cast<const TestLevelContext*>(&context) != nullptr;
    const bool isSetByExperiment = level.HasLevelSeedsAdjustment();   // players in an experiment only get certain boards
    if (isSetByTester || isSetByExperiment) return;

    isModifiable = true;   // for analytics
    if (winChanceChange == 0) return;
    // Analytics reports `baseWinChance` as the chance for which the board was chosen. Until now, it belonged to the old board.
    baseWinChance = wantedWinChance;
    baseWinChanceSource = wantedWinChanceSource;
    seed = level.GetSeedForWinChance(std::clamp(wantedWinChance + winChanceChange, 0.0f, 1.0f));
}

void SeedChoice::Log(const std::string& reason) {
    if (logsDecisions) Engine::Log::Info("{}", reason);
}

// Logs why the game has chosen this board for a level, for example:
// "Seed 7 with win chance 0.58: wanted 0.50 (unifiedCurve), changed by +0.10; then 0.50 (unifiedCurve). …"
// Here, the player should win with a chance of 0.5, and their boosters add 0.1. So the game has looked for a board with a chance of
// 0.6. It has found board 7, which was won in 58 % of all tests. The chance after "then" only matters if nothing is added.
void SeedChoice::LogDecision() const {
    if (!logsDecisions) return;
    const std::string board = fmt::format("Seed {} with win chance {:.2f}", seed.seed, seed.winChance);
    const std::string wantedChance =
        fmt::format("wanted {:.2f} ({}), changed by {:+.2f}", wantedWinChance, wantedWinChanceSource, winChanceChange);
    // The game may have drawn the wanted chance a second time. Without a change, the board was chosen for this second result.
    const std::string baseChance = fmt::format("then {:.2f} ({})", baseWinChance, baseWinChanceSource);
    // The "zero bucket" contains boards that were never won in tests. Levels get easier after a number of retries, the "threshold".
    Engine::Log::Info("{}: {}; {}. Zero bucket drawn: {}; retry threshold reached: {}", board, wantedChance, baseChance,
                      zeroBucketDraws, retryThresholdReached);
}

}  // namespace Corvex::Zuzivaz
