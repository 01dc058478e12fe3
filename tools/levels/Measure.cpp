#include "Measure.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "Hash.h"
#include "Players.h"
#include "engine/core/Random.h"
#include "game/board/content/LevelFile.h"
#include "game/board/model/GameModel.h"
#include "game/board/sampling/SampleResult.h"
#include "game/board/sampling/Sampler.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"

namespace Levels {
namespace {

using namespace Corvex::Zuzivaz;
using namespace Corvex::Zuzivaz::Sampling;
using Corvex::Extension::GenericEnumerableExtensions;

constexpr int maxSeeds = 20000;
constexpr int maxUselessSeeds = 300;   // the search ends after this many seeds in a row that weren't useful
constexpr int minUnwonSeeds = 3;       // hard levels need at least this many seeds that are never won
constexpr int playsPerStep = 20;
constexpr int minPlays = 200;              // games until the win chance of a seed is known
constexpr int carefulPlays = 100;          // games of a careful player on each board
constexpr float maxCarefulLosses = 0.7f;   // how often careful players may lose, compared to hasty ones
constexpr int minFirstPairs = 3;           // free pairs at the start

// Returns a hash of everything from which boards are built. If it has changed, the level must be measured again. Leave out all
// other fields of the level.
std::string GetContentHash(const LevelData& level) {
    LevelData content;
    content.tileData = level.tileData;
    content.tilesDefinition = level.tilesDefinition;
    content.specialDefinition = level.specialDefinition;
    content.timeToClear = level.timeToClear;
    content.tags = level.tags;
    content.isHard = level.isHard;
    return fmt::format("{:016x}", Hash(WriteLevel(content)));
}

// Returns true if the seed's board can be cleared, and the first moves are easy to find.
bool HasGoodStart(LevelData& level, int seed) {
    const GameModel board(level, {.seed = seed});
    int pairs = 0;
    for (const auto& group : board.GetFaceLookupTable().AllPlayableMatchingTilesWithMatches()) {
        pairs += static_cast<int>(group.size()) / 2;
    }
    return board.IsSolvable() && pairs >= minFirstPairs;
}

// Levels have at most five seeds for each interval of win chances. Returns true if one is missing.
bool HasRoom(const LevelData& level, float winChance) {
    const std::size_t index = SeedIntervals::GetIntervalIndexForWinChance(winChance);
    return level.seedIntervals.intervals[index].seeds.size() < SeedInterval::AbsoluteMaxSeedsPerInterval;
}

// Returns true if the level may still need this seed. After a few games, its win chance is only known roughly. So this checks all
// values that are likely.
bool IsPromising(const LevelData& level, const SampleResult& result) {
    const float standardError = 0.5f / std::sqrt(static_cast<float>(result.GetSampleAmount()));   // at most
    const float lowest = result.winAmount > 0 ? 0.001f : 0;   // AddSeed() saves at least this if a game was won
    const float highest = result.GetWinChance() + standardError;
    for (float chance = std::max(lowest, result.GetWinChance() - standardError); chance < highest; chance += 0.01f) {
        if (HasRoom(level, chance)) return true;
    }
    return false;
}

float Round(float share) { return std::round(share * 100) / 100; }

// Returns true if careful players win more often than hasty ones, whose results are given. On other boards, good moves would be
// punished.
bool RewardsCare(const LevelData& level, const SampleResult& hastyGames) {
    const CarefulPlayer player;
    const Sampler sampler(level, player, /*createSolvableConfiguration=*/true);
    const float winChance = sampler.Sample(hastyGames.seedNo, carefulPlays).GetWinChance();
    return 1 - winChance <= (1 - hastyGames.GetWinChance()) * maxCarefulLosses;
}

// Plays the seed's board, and adds the seed to the level if it still needs boards with this win chance.
bool AddSeed(LevelData& level, int seed) {
    if (!HasGoodStart(level, seed)) return false;
    const HastyPlayer hastyPlayer;
    const Sampler sampler(level, hastyPlayer, /*createSolvableConfiguration=*/true);
    SampleResult result = sampler.Sample(seed, playsPerStep);
    while (result.GetSampleAmount() < minPlays && IsPromising(level, result)) {
        result.AddResult(sampler.Sample(seed, playsPerStep));
    }
    if (!HasRoom(level, result.GetWinChance())) return false;
    const bool isNeverWon = result.winAmount == 0;   // such boards needn't be fair
    if (!isNeverWon && !RewardsCare(level, result)) return false;

    const bool isAlwaysWon = result.lostAmount == 0;
    const float winChance = std::round(result.GetWinChance() * 1000) / 1000;
    level.seedIntervals.Add({
        .seed = seed,
        .winChance = result.winAmount > 0 ? std::max(winChance, 0.001f) : 0,
        .minTilesPlayedWhenLostPCT = isAlwaysWon ? 0 : Round(result.minRemovedShareWhenLost),
        .maxTilesPlayedWhenLostPCT = Round(result.maxRemovedShareWhenLost),
        .avgTilesPlayedWhenLostPCT = Round(result.GetAverageRemovedShareWhenLost()),
        .sampleSize = result.GetSampleAmount(),
    });
    return true;
}

// Replaces the level's seeds. Tries one seed after another, until useful ones have become rare.
void FindSeeds(LevelData& level) {
    level.seedIntervals = {};
    const std::vector<Seed>& neverWon = level.seedIntervals.intervals[0].seeds;   // the first interval is for these seeds
    int uselessInARow = 0;
    for (int seed = 1; seed <= maxSeeds; ++seed) {
        const bool isUseful = AddSeed(level, seed);
        uselessInARow = isUseful ? 0 : uselessInARow + 1;
        const bool hasEnoughUnwonSeeds = !level.isHard || neverWon.size() >= minUnwonSeeds;
        if (uselessInARow > maxUselessSeeds && hasEnoughUnwonSeeds) break;
    }
}

// Plays games, and saves how high the winners' scores are, as multiples of the lowest possible score. There is a value for
// each of several percentiles. One of them is the score for three stars.
void SetStars(LevelData& level) {
    constexpr int boards = 20, gamesOnBoard = 50;
    const SlowPlayer player;
    std::vector<float> shares;
    for (int i = 0; i < boards; ++i) {
        const GameModel board(level, {.seed = level.GetSeedForWinChance(level.curveValue).seed});
        for (int j = 0; j < gamesOnBoard; ++j) {
            GameModel game(board);   // not a copy, but a new game with the same tiles
            Sampler::Play(game, player);
            const float share = static_cast<float>(game.GetGameScore()) / level.GetMinScore();
            if (game.GetGameState() == GameState::Won) shares.push_back(share);
        }
    }
    std::ranges::sort(shares);
    level.percentileNames.clear();
    level.percentileThreeStarScoreMultipliers.clear();
    for (const int percentile : {20, 40, 60, 80}) {
        const float share = shares.empty() ? 1.5f : shares[shares.size() * percentile / 100];   // 1.5 is the default of levels
        level.percentileNames.push_back(std::to_string(percentile));
        level.percentileThreeStarScoreMultipliers.push_back(std::max(1.2f, Round(share)));   // the lowest score is never enough
    }
    level.SetTargetPercentileName("40");   // 60 % of all winners get three stars
}

}  // namespace

bool IsMeasured(const LevelData& level) {
    return level.seedIntervals.skipSampling || level.hashStringNoScore == GetContentHash(level);
}

// Finds the level's seeds, and the score for three stars. The result is the same each time, because all random numbers begin with a
// fixed seed.
void Measure(LevelData& level) {
    Sampler::isForcedSampling = true;   // boards then only depend on their seed, and slow checks are left out
    Engine::Random::Seed(1);
    GenericEnumerableExtensions::GetRand() = Helper::Random(1);
    FindSeeds(level);
    const std::string content = GetContentHash(level);
    const bool hasStars = level.hashStringNoScore == content;   // if the tiles are the same, players keep the scores that they know
    if (!hasStars) SetStars(level);
    level.hashStringNoScore = content;
    level.hashString = fmt::format("{:016x}", Hash(fmt::format("{} {}", content, level.threeStarScoreMultiplier)));
}

bool IsHardEnough(const LevelData& level) {
    return !level.isHard || level.seedIntervals.intervals[0].seeds.size() >= minUnwonSeeds;
}

// Chooses the only seeds that players get if they are in a certain experiment: three whose win chance is closest to the plan.
void Adjust(LevelData& level) {
    constexpr std::size_t count = 3;
    std::vector<Seed> seeds;
    for (const SeedInterval& interval : level.seedIntervals.intervals) std::ranges::copy(interval.seeds, std::back_inserter(seeds));
    std::ranges::stable_sort(seeds, {}, [&](const Seed& seed) { return std::abs(seed.winChance - level.curveValue); });
    seeds.resize(std::min(seeds.size(), count));
    level.levelSeedsAdjustment = {};
    for (const Seed& seed : seeds) level.levelSeedsAdjustment.AddAdjustment(seed.seed, seed.winChance);
}

// A level that was made again often has the same tiles as before. Then it needn't be measured again.
void KeepMeasurement(const LevelData& old, LevelData& level) {
    if (old.hashStringNoScore != GetContentHash(level)) return;
    level.seedIntervals = old.seedIntervals;
    level.levelSeedsAdjustment = old.levelSeedsAdjustment;
    level.threeStarScoreMultiplier = old.threeStarScoreMultiplier;
    level.targetPercentileName = old.targetPercentileName;
    level.percentileNames = old.percentileNames;
    level.percentileThreeStarScoreMultipliers = old.percentileThreeStarScoreMultipliers;
    level.hashString = old.hashString;
    level.hashStringNoScore = old.hashStringNoScore;
}

}  // namespace Levels
