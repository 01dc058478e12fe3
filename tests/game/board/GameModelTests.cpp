#include <gtest/gtest.h>

#include "game/board/DrawnLevel.h"

using namespace Corvex::Zuzivaz;

static std::shared_ptr<MatchResult> Match(GameModel& board, TilePosition first, TilePosition second) {
    board.SelectTileAt(first);
    return std::get<MatchTileResult>(board.SelectTileAt(second)).matchResult;
}

TEST(GameModel, PlaysTheFirstLevel) {
    LevelData level = LoadLevel("lisbon/01");
    GameModel board(level, {.seed = 1});
    const auto tiles = board.GetAvailableTiles();
    EXPECT_EQ(tiles[1]->GetBounds().position, (TilePosition{4, 1, 0}));
    EXPECT_EQ(tiles[3]->GetBounds().position, (TilePosition{12, 1, 0}));

    const std::pair<int, int> order[] = {{1, 3}, {0, 2}, {10, 11}, {4, 9}, {5, 8}, {6, 7}};
    for (const auto& [first, second] : order) {
        EXPECT_EQ(board.GetGameState(), GameState::Ongoing);
        Match(board, tiles[first]->GetBounds().position, tiles[second]->GetBounds().position);
    }
    EXPECT_EQ(board.GetGameState(), GameState::Won);
    EXPECT_EQ(board.GetBoardClearancePercentage(), 100);
}

TEST(GameModel, TapsSelectDeselectAndMoveTheSelection) {
    LevelData level = DrawLevel({{"aa..bb..aa..bb", "aa..bb..aa..bb"}});
    GameModel board(level, {});
    const TilePosition a = {0, 0, 0}, b = {4, 0, 0}, otherA = {8, 0, 0};

    EXPECT_FALSE(std::get<SelectTileResult>(board.SelectTileAt(a)).tileToDeselect);
    EXPECT_EQ(std::get<DeselectTileResult>(board.SelectTileAt(a)).GetTilePosition(), a);
    board.SelectTileAt(a);
    const auto moved = std::get<SelectTileResult>(board.SelectTileAt(b));
    EXPECT_EQ(moved.GetTilePosition(), b);
    EXPECT_EQ(moved.tileToDeselect->GetTilePosition(), a);

    board.SelectTileAt(a);
    const auto match = std::get<MatchTileResult>(board.SelectTileAt(otherA));
    EXPECT_EQ(match.matchResult->tileA->GetBounds().position, a);
    EXPECT_EQ(match.matchResult->score, 10);
    EXPECT_FALSE(board.HasTile(a));
    EXPECT_FALSE(board.DeselectTile());
}

TEST(GameModel, TilesThatNobodyCanTakeLoseTheLevel) {
    LevelData level = DrawLevel({{"aabbaabb", "aabbaabb"}});   // the ends are free and differ
    GameModel board(level, {});
    board.SelectTileAt({0, 0, 0});
    EXPECT_EQ(board.GetGameState(), GameState::Lost);

    LevelData withHint = DrawLevel({{"aabbaabb..HH", "aabbaabb..HH"}});
    GameModel other(withHint, {});
    other.SelectTileAt({0, 0, 0});
    EXPECT_EQ(other.GetGameState(), GameState::Ongoing);
    const auto result = std::get<SpecialTileResult>(other.SelectTileAt({10, 0, 0}));
    EXPECT_EQ(std::get<HintSpecialResult>(result.specialResult).remainingHighlights, 2);
    EXPECT_EQ(other.GetGameState(), GameState::Lost);
}

TEST(GameModel, FreeTeddiesLeaveOneAfterAnother) {
    LevelData level = DrawLevel({{"aaEEEEaabbbb", "aaEEEEaabbbb"}});
    GameModel board(level, {});
    EXPECT_EQ(board.GetTeddyGoalTilesLeft(), 2);
    const TilePosition left = {0, 0, 0}, right = {6, 0, 0};
    board.ClearTile(board[{8, 0, 0}]);
    const auto result = Match(board, left, right)->updateBoardResult;
    ASSERT_EQ(result.freeTeddyResults.size(), 2);
    EXPECT_EQ(result.freeTeddyResults[0].score, 25);
    EXPECT_EQ(board.GetGameState(), GameState::Won);
    EXPECT_EQ(board.GetGameScore(), 10 + 2 * 25 + 25);   // and one tile is left
}
