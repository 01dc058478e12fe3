#include <gtest/gtest.h>

#include <map>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/board/DrawnLevel.h"
#include "game/board/TestHost.h"

using namespace Corvex::Zuzivaz;

static LevelData DrawRow(int tiles) {
    std::string row;
    for (int i = 0; i < tiles; ++i) row += "oo..";
    LevelData level = DrawLevel({{row, row}});
    level.tilesDefinition.forceDotsQuartets = true;
    return level;
}

TEST(Specials, BombsTakeAsManyPairsAsConfigured) {
    LevelData level = DrawRow(20);
    const auto countPairs = [&](bool isSpecialTile) {
        GameModel board(level, {});
        return std::get<BombSpecialResult>(board.ExecuteSpecial(SpecialType::Bomb, isSpecialTile)).matchResults.size();
    };
    EXPECT_EQ(countPairs(true), 5);

    TestHost host;
    EXPECT_EQ(countPairs(true), 2);
    EXPECT_EQ(countPairs(false), 0);
    host.consumables.powerUpBomb.blastedPairs = 3;
    host.configuration.plbSegmentation.emplace_back().numberofPairsMatched = 6;
    EXPECT_EQ(countPairs(true), 6);
    EXPECT_EQ(countPairs(false), 3);
    host.superBooster.emplace();
    host.superBooster->superILB = 7;
    host.superBooster->superSpecialTile = 1;
    EXPECT_EQ(countPairs(true), 6);
    host.isSuperBoosterActiveForBombs = true;
    EXPECT_EQ(countPairs(true), 1);
    EXPECT_EQ(countPairs(false), 7);
}

TEST(Specials, BombsLeaveDartedTilesAlone) {
    LevelData level = DrawLevel({{"aa..aa..aa..aa", "aa..aa..aa..aa"}, {"bb..............bb", "bb..............bb"}});
    const TilePosition darted = {0, 0, 0};
    for (int i = 0; i < 20; ++i) {
        GameModel board(level, {});
        board.HitTileWithDart({4, 0, 0});
        ASSERT_TRUE(board.HasTile(darted));
        board.ExecuteSpecial(SpecialType::Bomb, false);
        EXPECT_EQ(board.GetGameState(), GameState::Won);   // no tile has lost its partner
    }
}

TEST(Specials, BombPrefersTilesWithFewNeighbours) {
    LevelData level = DrawLevel({{"aaaaaaaa..aa..aa", "aaaaaaaa..aa..aa"}, {"..........aa....aa", "..........aa....aa"}});
    GameModel board(level, {});
    const auto get = [&](int x) { return std::static_pointer_cast<MatchableTileModel>(board[{x, 0, 0}]); };
    const struct {
        std::vector<int> columns;
        int easiest;
    // The expected choices are a free tile, a tile between others, and a covered tile without neighbours in its row.
    } cases[] = {{{2, 6, 14}, 6}, {{2, 4}, 2}, {{2, 10}, 10}};
    for (const auto& [columns, easiest] : cases) {
        FaceLookup::Tiles tiles;
        for (const int column : columns) tiles.push_back(get(column));
        EXPECT_EQ(GameModel::SelectSmartTileForBomb(tiles), get(easiest));
    }
    Engine::Log::SetPrinting(false);
    EXPECT_FALSE(GameModel::SelectSmartTileForBomb({}));
}

TEST(Specials, StormsTakeTheConfiguredShareOfPairs) {
    const struct {
        float share;
        int preserved;
        std::size_t pairs;
    } cases[] = {{0.5f, 2, 5}, {0.55f, 2, 6}, {0.9f, 3, 6}, {0.5f, 8, 0}};
    LevelData level = DrawRow(20);
    TestHost host;
    host.superBooster.emplace();
    for (const auto& [share, preserved, pairs] : cases) {
        host.superBooster->stormClearPercentage = share;
        host.superBooster->stormPreserveMatches = preserved;
        GameModel board(level, {.boosters = {BoostTypes::Storm}});
        EXPECT_EQ(board.HasStormAffectedTiles(), pairs > 0);
        const auto result = std::get<StormSpecialResult>(board.ExecuteSpecial(SpecialType::Storm, false));
        EXPECT_EQ(result.matchResults.size(), pairs);
        EXPECT_FALSE(board.HasStormAffectedTiles());
    }
}

TEST(Specials, StormsNeverWinALevel) {
    const std::vector<std::vector<std::string>> boards[] = {
        {{"aaEEbbEEcc..dd..dd", "aaEEbbEEcc..dd..dd"}, {"bb..aa..cc........", "bb..aa..cc........"}},
        {{"aaEEEEbb..aa..bb..dd..dd", "aaEEEEbb..aa..bb..dd..dd"}},   // one teddy blocks the other
        {{"TTTTTT..LL..dd", "TTTTTT..LL..dd", "TTTTTT..LL..dd", "TTTTTT..LL..dd"},
         {"..aa....aa....", "..aa....aa....", "..bb....bb....", "..bb....bb...."}},
    };
    TestHost host;
    host.superBooster.emplace().stormClearPercentage = 1;
    for (const auto& layers : boards) {
        LevelData level = DrawLevel(layers);
        for (int i = 0; i < 20; ++i) {
            GameModel board(level, {.boosters = {BoostTypes::Storm}});
            const auto result = std::get<StormSpecialResult>(board.ExecuteSpecial(SpecialType::Storm, false));
            EXPECT_FALSE(result.matchResults.empty());
            EXPECT_FALSE(board.HasWon()) << layers.front().front();
        }
    }
}

TEST(Specials, HintsShowPairsAndThenSpecialTiles) {
    LevelData level = DrawLevel({{"aa..aa..bbccbb..cc..HH", "aa..aa..bbccbb..cc..HH"}});
    const GameModel board(level, {});
    const auto& tiles = board.GetAvailableTiles();
    EXPECT_EQ(board.RequestRandomGroupOfHintableTiles({tiles[2], tiles[4]}), (TileList{tiles[0], tiles[1]}));
    EXPECT_EQ(board.RequestRandomGroupOfHintableTiles({tiles[0], tiles[2]}), (TileList{tiles[6]}));
    EXPECT_EQ(board.RequestGroupOfHintableTiles({FaceType::Dots3}), (TileList{tiles[5]}));   // the other Dots3 tile is blocked
}

TEST(Specials, PowerUpCantBeUsedIfItWouldChangeNothing) {
    using enum SpecialType;
    const struct {
        std::string row;
        std::vector<SpecialType> usable;
    } cases[] = {
        {"aa..aa..bb..bb", {Bomb, Hint, Shuffle, Dart}},
        {"aa..aa..aa..aa", {Bomb, Hint, Dart}},   // a shuffle would change nothing
        {"ff..ff", {Bomb, Hint}},                 // darts can't hit tiles in an envelope
        {"HH..XX", {Hint}},
        {"XX", {}},
    };
    for (const auto& [row, usable] : cases) {
        LevelData level = DrawLevel({{row, row}});
        const GameModel board(level, {});
        for (const SpecialType type : {Bomb, Hint, Shuffle, Dart}) {
            EXPECT_EQ(board.CanExecute(type), std::ranges::count(usable, type) > 0) << row << ' ' << int(type);
        }
        if (row.size() < 8) EXPECT_FALSE(board.CanExecute(Hint, board.GetAvailableTiles())) << "all tiles are already highlighted";
    }
}

// Runs a shuffle with one second for each step, and returns the faces by column.
static std::map<int, FaceType> Shuffle(GameModel& board) {
    Engine::Clock::Stop();
    for (auto steps = board.ExecuteShuffle(0, 1); steps.Advance();) Engine::Clock::Advance(1);
    std::map<int, FaceType> faces;
    for (const auto& tile : board.GetTiles<FaceTileModel>()) faces[tile->GetBounds().position.x] = tile->GetFaceType();
    return faces;
}

TEST(Shuffle, ShuffleKeepsTheSameSetOfFaces) {
    LevelData level = DrawLevel({{"aabbccddeeaabbccddee", "aabbccddeeaabbccddee"}});
    GameModel board(level, {});
    EXPECT_TRUE(board.HasLost());
    board.SelectTileAt({0, 0, 0});
    const auto faces = Shuffle(board);
    EXPECT_FALSE(board.HasLost());
    EXPECT_FALSE(board.DeselectTile());
    EXPECT_EQ(std::ranges::count(faces | std::views::values, FaceType::Dots1), 2);
    EXPECT_EQ(board.GetLastShuffleResult().shuffledPositions.size(), 10);
    EXPECT_EQ(board.UpdateBoard().tileBlockedUpdateResults.size(), 10);
}

TEST(Shuffle, ShuffleWinsIfItRemovesTheLastTile) {
    LevelData level = DrawLevel({{"aa..aa", "aa..aa"}, {"XX....", "XX...."}});
    GameModel board(level, {});
    board.HitTileWithDart({4, 0, 0});
    ASSERT_TRUE(board.HasTile({0, 0, 0}));
    EXPECT_EQ(board.GetGameState(), GameState::Lost);
    Shuffle(board);
    EXPECT_EQ(board.GetGameState(), GameState::Won);
}

TEST(Shuffle, ShuffleKeepsAFaceWithoutAPartner) {
    LevelData level = DrawLevel({{"aa..aa..bb..bb..aa..aa", "aa..aa..bb..bb..aa..aa"}});
    GameModel board(level, {});
    board.ClearTile(board[{0, 0, 0}]);
    Engine::Log::SetPrinting(false);
    const auto faces = Shuffle(board);
    EXPECT_EQ(faces.at(20), FaceType::Dots1);
    EXPECT_EQ(std::ranges::count(faces | std::views::values, FaceType::Dots1), 3);
}

TEST(Shuffle, ShuffleKeepsTheOldFacesIfNoBoardCanBeBuilt) {
    LevelData level =
        DrawLevel({{"aabbaabb..LL..TTTTTT", "aabbaabb..LL..TTTTTT", "..............TTTTTT", "..............TTTTTT"},
                   {"..............cc..cc", "..............cc..cc"}});
    GameModel board(level, {});
    board.ClearTile(*board.GetTiles<TrunkTileModel>().begin());   // leaves luggage without a trunk
    Engine::Log::SetPrinting(false);
    const auto faces = Shuffle(board);
    EXPECT_EQ(faces.at(0), FaceType::Dots1);
    EXPECT_EQ(faces.at(2), FaceType::Dots2);
    EXPECT_EQ(board.GetAvailableTiles().size(), 7);
}
