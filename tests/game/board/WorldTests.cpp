#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <ranges>

#include "engine/core/Enum.h"
#include "engine/scene/Templates.h"
#include "game/board/content/AllLevelsData.h"
#include "game/board/content/TileSetData.h"
#include "game/board/content/WorldData.h"
#include "game/board/model/GameModel.h"
#include "game/board/sampling/SampleResult.h"
#include "game/board/sampling/Sampler.h"
#include "game/board/sampling/SamplerLogic.h"
#include "game/config/ConfigTest.h"
#include "game/maps/city/LevelButton.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/words/ChallengeType.h"

namespace Corvex::Zuzivaz {
namespace {

using WorldRef = std::shared_ptr<WorldData>;
using Levels = std::vector<std::shared_ptr<LevelData>>;

// Loads the built-in cities and their levels.
class WorldTest : public ConfigTest {
protected:
    static WorldRef Load(const std::string& cityName) {
        std::string file = cityName;
        std::ranges::transform(file, file.begin(), [](unsigned char letter) { return std::tolower(letter); });
        return LoadWorld(file);
    }
    Levels LoadLevels() const {
        Levels levels;
        for (const auto* city : configuration.GetCities(true)) {
            const WorldRef world = Load(city->cityName);
            levels.insert(levels.end(), world->levels.begin(), world->levels.end());
        }
        return levels;
    }

    GameConfigurationWrapper& configuration = *config->GetGameConfiguration();
};

// Returns a tile's position relative to the board, in pixels of the reference size.
Engine::Vector2 GetPlace(const TileSetData& tileSet, int x, int y, int z) {
    return GameView::GetLocalPositionForTilePosition({x, y, z}, tileSet, TileView::OrdinarySize) * 0.6f * 100.f;
}

// Returns how much a won level adds to a daily task.
int GetGain(const LevelData& level, ChallengeType task) {
    const GoalDefinition goals = level.GetGoalDefinition();
    switch (task) {
        case ChallengeType::Score: return static_cast<int>(level.GetThirdStarScore());   // a typical score of won levels
        case ChallengeType::Matches: return (goals.faceTilesToClear + goals.goldenTilesToClear) / 2;
        case ChallengeType::Teddies: return goals.teddyTilesToClear;
        case ChallengeType::Trunks: return goals.trunksToPack;
        case ChallengeType::GoldTiles: return goals.goldenTilesToClear;
        case ChallengeType::WinLevels: return 1;
        default: return 3;   // the other tasks count stars, and a level gives three
    }
}

const Seed& GetEasiestSeed(const LevelData& level) {
    const auto isFilled = [](const SeedInterval& interval) { return !interval.seeds.empty(); };
    const auto intervals = level.seedIntervals.intervals | std::views::reverse;
    const auto easiest = std::ranges::find_if(intervals, isFilled);
    if (easiest == intervals.end()) throw std::runtime_error("the level has no measured seeds; run `levels measure`");
    return easiest->seeds.front();
}

}  // namespace

TEST_F(WorldTest, EveryCityHasItsLevels) {
    for (const auto* city : configuration.GetCities(false)) {
        SCOPED_TRACE(city->cityName);
        const WorldRef world = Load(city->cityName);
        ASSERT_TRUE(world);
        EXPECT_EQ(configuration.GetCityId(world->worldName), city->cityId);
        EXPECT_EQ(std::ssize(world->levels), city->levelCount);
        EXPECT_EQ(city->gates.back().levelNumber, city->levelCount);
        EXPECT_EQ(std::ssize(Engine::Templates::Get(city->cityName).GetComponentsInChildren<LevelButton>(true)), city->levelCount);
        EXPECT_EQ(world->ValidateAll(), "");
    }
    const WorldRef shortCity = Load("Lisbon_Short");
    EXPECT_EQ(configuration.GetCityId(shortCity->worldName), 0);
    EXPECT_EQ(shortCity->levels.size(), 20);
    EXPECT_EQ(shortCity->ValidateAll(), "");
    EXPECT_TRUE(Load(configuration.GetCityName(WorldLevelIndex::endOfContentWorld))->isEOCData);
}

// The win chance of each seed was measured by playing its board. This test fails if a change to the code builds different boards
// from the same seeds.
TEST_F(WorldTest, EveryLevelCanBeWonWithItsMeasuredSeeds) {
    constexpr int games = 20;
    Levels levels = LoadLevels();
    std::ranges::copy(Load("Lisbon_Short")->levels, std::back_inserter(levels));
    const Sampling::DumbSamplerLogic player;
    const auto play = [&](const auto& level) {
        const Sampling::Sampler sampler(*level, player, true);
        const Seed& seed = GetEasiestSeed(*level);
        const GameModel board(*level, {.seed = seed.seed});
        EXPECT_TRUE(board.IsSolvable());
        EXPECT_EQ(board.GetAvailableTiles().size(), level->tileData.size());
        EXPECT_GT(sampler.Sample(seed.seed, games).winAmount, 0);

        const std::vector<Seed>& neverWon = level->seedIntervals.intervals[0].seeds;
        if (level->isHard) EXPECT_GE(neverWon.size(), 3);
        if (!neverWon.empty()) EXPECT_LT(sampler.Sample(neverWon.front().seed, games).winAmount, games / 4);
    };
    for (const auto& level : levels) {
        SCOPED_TRACE(level->name);
        EXPECT_NO_THROW(play(level));
    }
}

TEST_F(WorldTest, EachNewFeatureStartsAloneInAnEasyLevel) {
    using enum LevelData::FeatureFlags;
    auto known = None;
    for (const auto& level : LoadLevels()) {
        const auto features = level->GetFeatures();
        if ((features | known) == known) continue;
        EXPECT_EQ(std::popcount(static_cast<unsigned>(features)), 1) << level->name;
        EXPECT_GE(level->curveValue, 0.9f) << level->name;
        EXPECT_FALSE(level->isHard) << level->name;
        known |= features;
    }
    EXPECT_EQ(static_cast<int>(known), 2 * static_cast<int>(Bunny) - 1);   // all features have appeared
}

TEST_F(WorldTest, EveryTenthLevelIsHardAndTheNextIsEasier) {
    const Levels levels = LoadLevels();
    for (std::size_t number = 1; number < levels.size(); ++number) {
        EXPECT_EQ(levels[number - 1]->isHard, number >= 20 && number % 10 == 0) << levels[number - 1]->name;
        if (levels[number - 1]->isHard) EXPECT_GT(levels[number]->curveValue, levels[number - 1]->curveValue + 0.2f);
    }
}

TEST_F(WorldTest, BoardsFitIntoTheInterface) {
    constexpr float width = 680, height = 1045;
    const TileSetData tileSet = LoadTileSet("basic2");
    for (const auto& level : LoadLevels()) {
        Engine::Vector2 min(1e9f), max(-1e9f);
        for (const TileData& tile : level->tileData) {
            const auto [x, y, z] = tile.bounds.position;
            const TileSize size = TileModel::Create(tile)->GetBounds().size;
            min = glm::min(min, GetPlace(tileSet, x, y + size.height, z));
            max = glm::max(max, GetPlace(tileSet, x + size.width, y, z));
        }
        EXPECT_LE((max - min).x, width) << level->name;
        EXPECT_LE((max - min).y, height) << level->name;
    }
}

TEST_F(WorldTest, PlayersSeeWhatTheyLookFor) {
    for (const auto& level : LoadLevels()) {
        const GameModel board(*level, {.seed = 1});
        const auto isHidden = [&](const TileRef& tile) {   // any part of a large tile is enough to recognize it
            const auto& [position, size] = tile->GetBounds();
            return size.width > 2 ? board.IsTileCompletelyCovered(position) : tile->IsCovered();
        };
        for (const TileType goal : {TileType::Teddy, TileType::Golden, TileType::Trunk}) {
            TileList tiles = board.GetAvailableTiles();
            std::erase_if(tiles, [goal](const TileRef& tile) { return tile->GetType() != goal; });
            EXPECT_TRUE(tiles.empty() || !std::ranges::all_of(tiles, isHidden)) << level->name;
        }
    }
}

// Simulates a player who wins one level after another. If the next level doesn't help with the task, the player repeats the last
// level that does.
TEST_F(WorldTest, DailyTasksNeedMoreThanOneWinButNotMoreThanTen) {
    constexpr int maxWins = 10;
    const Levels levels = LoadLevels();
    for (const DynamicChallenge& task : configuration.dynamicChallenges) {
        const auto type = *Engine::FromName<ChallengeType>(task.challengeType);
        if (type > ChallengeType::BlueStars) continue;   // all other tasks are about spending
        const int first = configuration.GetAbsoluteLevelIndex({task.minWorld - 1, task.minLevel - 1});
        const auto* rule = task.segmentationId.empty() ? nullptr : configuration.GetSegmentationDataById(task.segmentationId);
        const int end = rule ? rule->actualLevel->front().max.value() : static_cast<int>(levels.size()) - maxWins;

        std::vector<int> gains, replayGains;   // gain of each level, and of the last useful level before it
        for (int i = 0; i < std::ssize(levels); ++i) {
            const bool isFirst = configuration.GetWorldLevelIndex(i).levelIndex == 0;
            replayGains.push_back(isFirst ? 0 : gains.back() > 0 ? gains.back() : replayGains.back());
            gains.push_back(GetGain(*levels[i], type));
        }
        for (const int goal : task.goals) {
            std::vector<int> wins;   // needed wins for each starting level
            for (int start = first; start < end; ++start) {
                int& count = wins.emplace_back(0);
                for (int next = start, collected = 0; collected < goal && count <= maxWins; ++count) {
                    collected += gains[next] > 0 ? gains[next] : replayGains[next];
                    next += gains[next] > 0 || replayGains[next] == 0;
                }
            }
            std::ranges::sort(wins);
            EXPECT_GT(wins[wins.size() / 2], 1) << task.name << ' ' << goal;
            EXPECT_LE(wins.back(), maxWins) << task.name << ' ' << goal;
        }
    }
}

TEST_F(WorldTest, TheCatalogueDescribesEveryLevel) {
    const AllLevelsData catalogue = LoadAllLevels();
    const Levels levels = LoadLevels();
    ASSERT_EQ(catalogue.levels.size(), levels.size());
    for (int i = 0; i < std::ssize(levels); ++i) {
        const WorldLevelIndex index = configuration.GetWorldLevelIndex(i);
        const auto expected = AllLevelsData::InternalLevelData::Describe(*levels[i], index);
        EXPECT_EQ(Engine::ToJson(catalogue.levels[i]), Engine::ToJson(expected)) << levels[i]->name;
    }
}

}  // namespace Corvex::Zuzivaz
