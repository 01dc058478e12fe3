#include <gtest/gtest.h>

#include <map>

#include "engine/core/Log.h"
#include "engine/platform/Resources.h"
#include "game/board/DrawnLevel.h"
#include "game/board/TestHost.h"
#include "game/board/sampling/SampleResult.h"
#include "game/board/sampling/Sampler.h"
#include "game/board/sampling/SamplerLogic.h"

using namespace Corvex::Zuzivaz;
using Sampling::Sampler;

// Loads all built-in levels.
static std::vector<LevelData> LoadLevels() {
    std::vector<LevelData> levels;
    for (const std::string& path : Engine::Resources::List("levels", ".json")) {
        const std::size_t folder = std::string("levels/").size(), ending = std::string(".json").size();
        levels.push_back(LoadLevel(path.substr(folder, path.size() - folder - ending)));
    }
    return levels;
}

static std::vector<TileData> GetTiles(const GameModel& board) {
    std::vector<TileData> tiles;
    for (const auto& tile : board.GetAvailableTiles()) tiles.push_back(tile->GetTileData());
    return tiles;
}

// Counts the tiles with each lookup number. Two tiles match if they have the same number.
static std::map<int, int> CountFaces(const GameModel& board) {
    std::map<int, int> counts;
    for (const auto& tile : board.GetTiles<MatchableTileModel>()) ++counts[tile->GetLookupNumber()];
    return counts;
}

static int CountSpecials(const GameModel& board, SpecialType type) {
    int count = 0;
    for (const auto& tile : board.GetTiles<SpecialTileModel>()) count += tile->GetSpecialType() == type;
    return count;
}

TEST(Construction, SampledBoardsDependOnlyOnTheirSeed) {
    Sampler::isSampling = true;
    const auto levels = LoadLevels();
    EXPECT_GE(levels.size(), 4);
    for (LevelData level : levels) {
        const GameModel board(level, {.seed = 7});
        EXPECT_EQ(GetTiles(GameModel(level, {.seed = 7})), GetTiles(board)) << level.name;
        for (const auto& [number, count] : CountFaces(board)) EXPECT_EQ(count % 2, 0) << level.name << ' ' << number;
    }
}

TEST(Construction, SolvableBoardsCanBeCleared) {
    LevelData level =
        DrawLevel({{"oooooooo", "oooooooo", "oooooooo", "oooooooo"}, {"oooooooo", "oooooooo", "oooooooo", "oooooooo"}});
    level.tilesDefinition = {.dots = 16, .forceDotsQuartets = true, .bamboo = 0, .characters = 0, .winds = 0};
    int solvable = 0;
    for (int seed = 1; seed <= 20; ++seed) {
        if (!GameModel(level, {.seed = seed}).IsSolvable()) continue;
        ++solvable;
        EXPECT_GT(Sampler(level, Sampling::DumbSamplerLogic(), true).Sample(seed, 300).winAmount, 0) << seed;
    }
    EXPECT_GT(solvable, 0);
}

TEST(Construction, SpecialTilesReplaceFaces) {
    LevelData level = DrawLevel({{"oo..oo..oo..oo..oo..oo..oo..BB", "oo..oo..oo..oo..oo..oo..oo..BB"}});
    level.specialDefinition = {.randomSpecials = 2, .bombSpecials = 2, .timeSpecials = 1};
    for (int seed = 0; seed < 20; ++seed) {
        const GameModel board(level, {.seed = seed});
        EXPECT_EQ(CountSpecials(board, SpecialType::Time), 0);   // time tiles only appear in levels with a time limit
        EXPECT_GE(CountSpecials(board, SpecialType::Bomb), 2);
        EXPECT_EQ(std::ranges::distance(board.GetTiles<SpecialTileModel>()), 4);
    }
}

TEST(Construction, AnchoredTilesMatchEachOther) {
    Sampler::isSampling = true;
    LevelData level = DrawLevel({{"oo..oo..oo..oo..oo..oo", "oo..oo..oo..oo..oo..oo"}});
    for (const int index : {0, 5}) level.tileData[index].softAnchorIndex = 1;
    const auto first = GetTiles(GameModel(level, {.seed = 3}));
    for (const int seed : {4, 3}) {
        const GameModel board(level, {.seed = seed});
        const auto tiles = GetTiles(board);
        EXPECT_EQ(tiles[0].faceType, tiles[5].faceType);
        EXPECT_LT(tiles[0].faceType, FaceType::Dots9);
        for (const auto& [number, count] : CountFaces(board)) EXPECT_EQ(count % 2, 0) << number;
        if (seed == 3) EXPECT_EQ(tiles, first);
    }
}

TEST(Construction, BoostersLeaveNoFaceWithoutAPartner) {
    TestHost host;
    host.consumables.boostBombs.tileCount = 6;
    host.consumables.boostScore.tileCount = 4;
    host.consumables.boostBunny.tileCount = 2;
    LevelData level = LoadLevel("lisbon/02");
    const int goal = level.GetGoalDefinition().faceTilesToClear;
    for (int seed = 0; seed < 50; ++seed) {
        GameModel board(level, {.seed = seed,
                                .boosters = {BoostTypes::TwoAdditionalBombs, BoostTypes::ScoreMultiplier,
                                             BoostTypes::Bunny, BoostTypes::LuckyStreakHint}});
        EXPECT_EQ(CountSpecials(board, SpecialType::Bomb), 6);
        EXPECT_EQ(CountSpecials(board, SpecialType::Combo), 4);
        EXPECT_EQ(CountSpecials(board, SpecialType::Hint), 2);
        EXPECT_EQ(CountFaces(board)[int(FaceType::Bunny)], 2);
        for (const auto& [number, count] : CountFaces(board)) EXPECT_EQ(count % 2, 0);
        EXPECT_EQ(board.GetMatchGoalTilesLeft(), goal - 12);
    }
}

TEST(Construction, OfferedBoostersAlwaysFitOnTheBoard) {
    Sampler::isSampling = true;
    TestHost host;
    host.consumables.boostBombs.tileCount = 2;
    host.consumables.boostScore.tileCount = host.consumables.boostBunny.tileCount = 4;
    int levelsWithout = 0;
    const std::vector<LevelData> levels = LoadLevels();
    for (LevelData level : levels) {
        if (!GameModel::CanHold(level, BoostTypes::Bunny)) {
            ++levelsWithout;
            continue;
        }
        const GameModel board(level,
                              {.boosters = {BoostTypes::TwoAdditionalBombs, BoostTypes::Bunny, BoostTypes::ScoreMultiplier}});
        const int dogs = CountFaces(GameModel(level, {}))[int(FaceType::Bunny)];   // dogs that the level has without the booster
        EXPECT_EQ(CountFaces(board)[int(FaceType::Bunny)], dogs + 4) << level.name;
        EXPECT_GE(CountSpecials(board, SpecialType::Combo), 4) << level.name;
    }
    EXPECT_EQ(levelsWithout, 1) << "only the first level has fixed faces";

    host.consumables.boostBunny.tileCount = std::numeric_limits<int>::max();
    for (const LevelData& level : levels) EXPECT_FALSE(GameModel::CanHold(level, BoostTypes::Bunny)) << level.name;
}

TEST(Construction, ExtraBoostersAreDroppedIfThereAreTooFewTiles) {
    const auto make = [](auto kind) {
        return [kind](const FaceTileModel& tile) {
            return TileModel::Create(TileData(tile.GetBounds(), kind, tile.GetStoneType()));
        };
    };
    const auto dog = [](const FaceTileModel& tile) {
        return TileModel::Create({tile.GetBounds(), FaceType::Bunny, tile.GetStoneType(), 0});
    };
    const auto bomb = make(SpecialType::Bomb);
    LevelData level = DrawLevel({{"oo..oo..oo..oo..oo..oo", "oo..oo..oo..oo..oo..oo"}});
    GameModel board(level, {});
    board.PlaceBoostTilesForOOM({bomb, dog, dog, dog, bomb, bomb, bomb, bomb, bomb});   // more boosters than tiles
    EXPECT_EQ(CountFaces(board), (std::map<int, int>{{int(FaceType::Bunny), 2}}));
    EXPECT_EQ(CountSpecials(board, SpecialType::Bomb), 4);
    EXPECT_EQ(board.GetMatchGoalTilesLeft(), 2);
}

TEST(Construction, EveryFaceGetsAWatermarkBeforeAnyGetsTwo) {
    TestHost host;
    LevelData level = DrawLevel({{"aa..aa..aa..aa..pp..qq", "aa..aa..aa..aa..pp..qq"}});
    const auto countMarks = [&](int count) {
        const GameModel board(level, {.watermarkCount = count});
        std::map<int, int> marks;
        for (const auto& tile : board.GetTiles<FaceTileModel>()) marks[tile->GetLookupNumber()] += tile->watermark;
        return marks;
    };
    const int dots = int(FaceType::Dots1), flowers = int(FaceType::FlowersPlum);
    EXPECT_EQ(countMarks(2), (std::map<int, int>{{dots, 1}, {flowers, 1}}));
    EXPECT_EQ(countMarks(5), (std::map<int, int>{{dots, 3}, {flowers, 2}}));
    Engine::Log::SetPrinting(false);
    EXPECT_EQ(countMarks(9), (std::map<int, int>{{dots, 4}, {flowers, 2}}));
}
