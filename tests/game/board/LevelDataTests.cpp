#include <gtest/gtest.h>

#include "game/board/DrawnLevel.h"
#include "game/board/content/WorldData.h"

using namespace Corvex::Zuzivaz;

static LevelData MakeLevel(const std::vector<std::pair<TileType, int>>& counts) {
    LevelData level;
    for (const auto& [type, count] : counts) {
        level.tileData.insert(level.tileData.end(), count, TileData({0, 0, 0, 2, 2, 1}, type, StoneType::None));
    }
    return level;
}

TEST(LevelData, StarScoresDependOnTheGoals) {
    using enum TileType;
    LevelData level = MakeLevel({{Face, 100}, {Special, 4}, {Golden, 2}, {Teddy, 3}, {Trunk, 1}, {Luggage, 2}});
    level.specialDefinition = {.randomSpecials = 3, .bombSpecials = 1};
    EXPECT_EQ(level.GetGoalDefinition().faceTilesToClear, 100);
    EXPECT_EQ(level.GetUserPlayableTileCount(), 106);
    EXPECT_EQ(level.GetStarScores(), (std::array{775.f, 968.75f, 1162.5f}));
    EXPECT_EQ(level.GetStarsForScore(774), 0);
    EXPECT_EQ(level.GetStarsForScore(968), 1);
    EXPECT_EQ(level.GetStarsForScore(1163), 3);
    level.threeStarScoreMultiplier = 1.1f;
    EXPECT_EQ(level.GetStarScores(), (std::array{387.5f, 581.25f, 775.f}));
}

TEST(LevelData, ThirdStarDependsOnTheChosenPercentile) {
    LevelData level;
    level.percentileNames = {"20", "40"};
    level.percentileThreeStarScoreMultipliers = {0.9f, 2.5f};
    const std::pair<const char*, float> cases[] = {{"40", 2.5f}, {"20", 0.9f}, {"60", 0.9f}};   // there is no percentile "60"
    for (const auto& [name, multiplier] : cases) {
        level.SetTargetPercentileName(name);
        EXPECT_EQ(level.targetPercentileName, name);
        EXPECT_EQ(level.threeStarScoreMultiplier, multiplier) << name;
    }
    level.SetThreeStarScoreMultiplier(0.9f);
    EXPECT_EQ(level.threeStarScoreMultiplier, 1);
}

TEST(LevelData, FeaturesDependOnTheTiles) {
    using enum LevelData::FeatureFlags;
    EXPECT_EQ(DrawLevel({{"LLnnssyy", "LLnnssyy"}}).GetFeatures(), Stone | Bunny);
    EXPECT_EQ(DrawLevel({{"TTTTTT", "TTTTTT", "TTTTTT", "TTTTTT"}}).GetFeatures(), Luggage);
    LevelData timed = DrawLevel({{"ffGGEEXXuuBB", "ffGGEEXXuuBB"}});
    timed.timeToClear = 1;
    EXPECT_EQ(timed.GetFeatures(), FriendlyStone | Gold | Teddy | BlockTile | SuperStone | Time);
}

TEST(LevelFile, LevelFileIsReadAsItWasWritten) {
    LevelData level = LoadLevel("lisbon/32");
    level.isHard = true;
    level.timeToClear = 300;
    level.specialDefinition.hintSpecials = 2;
    level.tags = {LevelDataTag::NewDogTile};
    level.tileData[0].softAnchorIndex = 12;
    level.tileData.back().bounds.size = {4, 4, 1};
    level.tileData.erase(level.tileData.begin() + 2);
    level.seedIntervals.Add({.seed = 5, .winChance = 0.25f, .sampleSize = 100});
    level.seedIntervals.Add({.seed = -7, .isAdjusted = true});
    level.seedIntervals.skipSampling = true;

    const LevelData copy = ReadLevel(WriteLevel(level));
    EXPECT_EQ(copy.tileData, level.tileData);
    EXPECT_EQ(copy.tilesDefinition.dots, level.tilesDefinition.dots);
    EXPECT_EQ(copy.specialDefinition.hintSpecials, 2);
    EXPECT_EQ(copy.timeToClear, 300);
    EXPECT_TRUE(copy.isHard);
    EXPECT_TRUE(copy.HasTag(LevelDataTag::NewDogTile));
    EXPECT_EQ(copy.seedIntervals.GetSeed(5), level.seedIntervals.GetSeed(5));
    EXPECT_TRUE(copy.seedIntervals.GetSeed(-7).isAdjusted);
    EXPECT_TRUE(copy.seedIntervals.skipSampling);
}

TEST(WorldData, ValidationReportsIncompleteLevels) {
    const auto world = LoadWorld("lisbon");
    EXPECT_EQ(world->levels.at(0)->name, "lisbon/01");
    EXPECT_EQ(world->GetCurveValue(0), 1);
    for (const auto& level : world->levels) {
        level->percentileNames = {"median"};
        level->seedIntervals.Add({.seed = 1, .winChance = 0.5f});
    }
    EXPECT_EQ(world->ValidateAll(), "");
    world->levels[1]->isHard = true;
    world->levels[2]->percentileNames.clear();
    EXPECT_EQ(world->ValidateAll(),
              "lisbon/02 is not valid, due to: Hard level doesn't have enough seeds for loss.\n"
              "lisbon/03 is not valid, due to: Doesn't set score!\n");
}

TEST(LevelFile, BrokenLevelFileIsReportedWithThePosition) {
    const auto read = [](const std::vector<std::string>& layer) -> std::string {
        try {
            DrawLevel({layer});
            return "";
        } catch (const Engine::JsonError& error) {
            return error.what();
        }
    };
    EXPECT_EQ(read({"..aa", "..aa"}), "");
    EXPECT_EQ(read({"..aa", "..a."}), "layer 0, row 0, column 2: not a whole tile");
    EXPECT_EQ(read({"..aa", "..aa", "...a"}), "layer 0, row 2, column 3: not a whole tile");
    EXPECT_EQ(read({"??", "??"}), "the legend lacks '?'");
    EXPECT_THROW(ReadLevel("{"), Engine::JsonError);
    EXPECT_THROW(ReadLevel(R"({"legend": {"a": "Dots10"}})"), Engine::JsonError);
    EXPECT_THROW(ReadLevel(R"({"legend": {"a": "Dart"}})"), Engine::JsonError);
    EXPECT_THROW(ReadLevel(R"({"legend": {"": "Face"}})"), Engine::JsonError);
    EXPECT_THROW(LoadLevel("nowhere"), Engine::JsonError);
}
