#include "Measure.h"

#include <algorithm>
#include <cmath>
#include <random>

#include <fmt/format.h>

#include "Hash.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "game/board/content/LevelFile.h"
#include "game/board/model/GameModel.h"
#include "game/board/model/ToList.h"
#include "game/board/sampling/SampleResult.h"
#include "game/board/sampling/Sampler.h"
#include "game/board/sampling/SamplerLogic.h"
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
constexpr int minPlays = 200;             // games until the win chance of a seed is known
constexpr int minPlaysWithoutWin = 600;   // games without a win until a seed counts as never won
constexpr int minFirstPairs = 3;          // free pairs at the start, so that the first moves are easy to find

// Plays each game with a random strategy. If the strategy finds no pair, the player uses special tiles.
class Player : public SamplerLogic {
public:
    SelectResult Select(const GameModel& model) const override {
        if (model.GetMatchesDone() == 0) way = Engine::Random::Range(0, static_cast<int>(std::size(ways)));
        try {
            return ways[way]->Select(model);
        } catch (const NoMoveError&) {
            return DumbSamplerLogic::Pick(model);
        }
    }

private:
    const DumbSamplerLogic dumb;
    const NotSoDumbSamplerLogic useful;
    const NotSoDumbSamplerLogicProximity far;
    const NotSoDumbSamplerLogicHeight high;
    const NotSoDumbSamplerLogicVariant01 highest;
    const SamplerLogic* const ways[5] = {&dumb, &useful, &far, &high, &highest};
    mutable int way = 0;
};

// Uses special tiles as soon as they are free, like most players. They win less often, because a bomb helps most when no pair is
// left.
class HastyPlayer : public Player {
public:
    SelectResult Select(const GameModel& model) const override {
        const SelectResult move = Player::Select(model);   // also chooses the strategy for a new game
        const auto specials = ToList(model.GetFreeTiles<SpecialTileModel>());
        return specials.empty() ? move : SelectResult{specials.front()};
    }
};

// Waits before each move like a real player, so that combos and scores are realistic.
class SlowPlayer : public Player {
public:
    SelectResult Select(const GameModel& model) const override {
        for (double seconds = pause(random); seconds > 0; seconds -= Engine::Clock::longestFrame)
            Engine::Clock::BeginFrame(std::min(seconds, Engine::Clock::longestFrame));
        return Player::Select(model);
    }

private:
    mutable std::mt19937 random;
    mutable std::lognormal_distribution<> pause{std::log(3.2), 0.5};
};

// Returns a hash of everything from which boards are built. If it has changed, the level must be measured again.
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

bool IsFair(LevelData& level, int seed) {
    const GameModel board(level, {.seed = seed});
    int pairs = 0;
    for (const auto& group : board.GetFaceLookupTable().AllPlayableMatchingTilesWithMatches()) {
        pairs += static_cast<int>(group.size()) / 2;
    }
    return board.IsSolvable() && pairs >= minFirstPairs;
}

bool HasRoom(const LevelData& level, float winChance) {
    const std::size_t index = SeedIntervals::GetIntervalIndexForWinChance(winChance);
    return level.seedIntervals.intervals[index].seeds.size() < SeedInterval::AbsoluteMaxSeedsPerInterval;
}

// Returns true if the level still needs seeds like this one. The seed's win chance is only known roughly so far.
bool IsPromising(const LevelData& level, const SampleResult& result) {
    const float uncertainty = 0.5f / std::sqrt(static_cast<float>(result.GetSampleAmount()));
    const float least = result.winAmount > 0 ? 0.001f : 0;
    const float most = result.GetWinChance() + uncertainty;
    for (float chance = std::max(least, result.GetWinChance() - uncertainty); chance < most; chance += 0.01f) {
        if (HasRoom(level, chance)) return true;
    }
    return false;
}

float Round(float share) { return std::round(share * 100) / 100; }

bool AddSeed(LevelData& level, int seed) {
    if (!IsFair(level, seed)) return false;
    const HastyPlayer player;
    const Sampler sampler(level, player, true);
    SampleResult result = sampler.Sample(seed, playsPerStep);
    const auto isKnown = [&] {
        return result.GetSampleAmount() >= (result.winAmount > 0 ? minPlays : minPlaysWithoutWin);
    };
    while (!isKnown() && IsPromising(level, result)) result.AddResult(sampler.Sample(seed, playsPerStep));
    if (!HasRoom(level, result.GetWinChance())) return false;

    const bool isAlwaysWon = result.lostAmount == 0;
    const float winChance = std::round(result.GetWinChance() * 1000) / 1000;
    level.seedIntervals.Add({
        .seed = seed,
        .winChance = result.winAmount > 0 ? std::max(winChance, 0.001f) : 0,
        .minTilesPlayedWhenLostPCT = isAlwaysWon ? 0 : Round(result.minTilesPlayedWhenLostPCT),
        .maxTilesPlayedWhenLostPCT = Round(result.maxTilesPlayedWhenLostPCT),
        .avgTilesPlayedWhenLostPCT = Round(result.GetAvgTilesPlayedWhenLostPCT()),
        .sampleSize = result.GetSampleAmount(),
    });
    return true;
}

void FindSeeds(LevelData& level) {
    level.seedIntervals = {};
    const std::vector<Seed>& neverWon = level.seedIntervals.intervals[0].seeds;
    for (int seed = 1, vain = 0; seed <= maxSeeds; ++seed) {
        vain = AddSeed(level, seed) ? 0 : vain + 1;
        if (vain > maxUselessSeeds && (!level.isHard || neverWon.size() >= minUnwonSeeds)) break;
    }
}

// Plays games, and saves how high the winners' scores are, as multiples of the lowest possible score. There is a value for
// each of several percentiles. One of them is the score for three stars.
void SetStars(LevelData& level) {
    constexpr int boards = 20, gamesOnBoard = 10;
    const SlowPlayer player;
    std::vector<float> shares;
    for (int i = 0; i < boards; ++i) {
        const GameModel board(level, {.seed = level.GetSeedForWinChance(level.curveValue).seed});
        for (int j = 0; j < gamesOnBoard; ++j) {
            GameModel game(board);
            Sampler::Play(game, player);
            const float share = static_cast<float>(game.GetGameScore()) / level.GetMinScore();
            if (game.GetGameState() == GameState::Won) shares.push_back(share);
        }
    }
    std::ranges::sort(shares);
    level.percentileNames.clear();
    level.percentileThreeStarScoreMultipliers.clear();
    for (const int percentile : {20, 40, 60, 80}) {
        const float share = shares.empty() ? 1.5f : shares[shares.size() * percentile / 100];
        level.percentileNames.push_back(std::to_string(percentile));
        level.percentileThreeStarScoreMultipliers.push_back(std::max(1.2f, Round(share)));
    }
    level.SetTargetPercentileName("40");   // 60 % of all winners get three stars
}

}  // namespace

bool IsMeasured(const LevelData& level) {
    return level.seedIntervals.skipSampling || level.hashStringNoScore == GetContentHash(level);
}

void Measure(LevelData& level) {
    Sampler::isForcedSampling = true;
    Engine::Random::Seed(1);
    GenericEnumerableExtensions::GetRand() = Helper::Random(1);
    FindSeeds(level);
    SetStars(level);
    level.hashStringNoScore = GetContentHash(level);
    const auto stars = fmt::format("{} {}", level.hashStringNoScore, level.threeStarScoreMultiplier);
    level.hashString = fmt::format("{:016x}", Hash(stars));
}

bool IsHardEnough(const LevelData& level) {
    return !level.isHard || level.seedIntervals.intervals[0].seeds.size() >= minUnwonSeeds;
}

void Adjust(LevelData& level) {
    constexpr std::size_t count = 3;
    std::vector<Seed> seeds;
    for (const SeedInterval& interval : level.seedIntervals.intervals) std::ranges::copy(interval.seeds, std::back_inserter(seeds));
    std::ranges::stable_sort(seeds, {}, [&](const Seed& seed) { return std::abs(seed.winChance - level.curveValue); });
    seeds.resize(std::min(seeds.size(), count));
    level.levelSeedsAdjustment = {};
    for (const Seed& seed : seeds) level.levelSeedsAdjustment.AddAdjustment(seed.seed, seed.winChance);
}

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
