#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "game/board/DrawnLevel.h"

using namespace Corvex::Zuzivaz;

static std::shared_ptr<MatchResult> Match(GameModel& board, TilePosition first, TilePosition second) {
    board.SelectTileAt(first);
    return std::get<MatchTileResult>(board.SelectTileAt(second)).matchResult;
}

TEST(GameModel, FirstLevelCanBeWon) {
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

TEST(GameModel, LevelIsLostIfNoTileCanBeTaken) {
    LevelData level = DrawLevel({{"aabbaabb", "aabbaabb"}});   // only the two ends are free, and they don't match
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

TEST(GameModel, FreeTeddiesLeaveTheBoardOneAfterAnother) {
    LevelData level = DrawLevel({{"aaEEEEaabbbb", "aaEEEEaabbbb"}});
    GameModel board(level, {});
    EXPECT_EQ(board.GetTeddyGoalTilesLeft(), 2);
    const TilePosition left = {0, 0, 0}, right = {6, 0, 0};
    board.ClearTile(board[{8, 0, 0}]);
    const auto result = Match(board, left, right)->updateBoardResult;
    ASSERT_EQ(result.freeTeddyResults.size(), 2);
    EXPECT_EQ(result.freeTeddyResults[0].score, 25);
    EXPECT_EQ(board.GetGameState(), GameState::Won);
    EXPECT_EQ(board.GetGameScore(), 10 + 2 * 25 + 25);   // the last 25 points are the bonus for the tile that is left
}

TEST(GameModel, TrunksCloseWhenTheirLuggageIsPacked) {
    LevelData level = DrawLevel({{"TTTTTT..aaLLaa..bb..bb", "TTTTTT..aaLLaa..bb..bb", "TTTTTT", "TTTTTT"}});
    GameModel board(level, {});
    const auto trunk = *board.GetTiles<TrunkTileModel>().begin();
    EXPECT_TRUE(trunk->isOpen);

    const auto result = Match(board, {8, 0, 0}, {12, 0, 0})->updateBoardResult;
    ASSERT_EQ(result.packedLuggageResults.size(), 1);
    EXPECT_EQ(result.packedLuggageResults[0].trunk.tile, trunk);
    EXPECT_EQ(result.packedLuggageResults[0].score, 25);
    ASSERT_EQ(result.finishedTrunkResults.size(), 1);
    EXPECT_EQ(result.finishedTrunkResults[0].score, 50);
    EXPECT_EQ(board.GetGameState(), GameState::Won);   // the level is won even though other tiles are left
}

TEST(GameModel, LuggageWaitsForATrunkThatAcceptsIt) {
    LevelData level = DrawLevel(
        {{"LL..KK..PPPPPP..TTTTTT", "LL..KK..PPPPPP..TTTTTT", "........PPPPPP..TTTTTT", "........PPPPPP..TTTTTT"},
         {"................aa..aa", "................aa..aa"}});
    GameModel board(level, {});   // the board packs free luggage as soon as it is built
    const TilePosition blue = {0, 0, 0}, pink = {4, 0, 0};
    EXPECT_TRUE(board.HasTile(blue));
    EXPECT_FALSE(board.HasTile(pink));
    EXPECT_EQ(board.GetTrunksLeft(), 1);
    EXPECT_EQ(board.GetDartableTiles().size(), 2);   // darts can only hit luggage if a trunk for it is open

    Match(board, {16, 0, 1}, {20, 0, 1});
    EXPECT_EQ(board.GetGameState(), GameState::Won);
}

TEST(GameModel, BlockedPartnerOfADartedTileLeavesOnceItIsFree) {
    LevelData level = DrawLevel({{"bbccbb..cc", "bbccbb..cc"}, {"........aa..aa", "........aa..aa"}});
    GameModel board(level, {});
    const TilePosition target = {2, 0, 0}, partner = {8, 0, 0};
    EXPECT_TRUE(board[target]->IsBlocked());
    EXPECT_EQ(board.HitTileWithDart(target).matchResult->tileB->GetBounds().position, partner);
    EXPECT_FALSE(board.HasTile(target));
    EXPECT_TRUE(board.HasTile(partner));

    const auto result = Match(board, {8, 0, 1}, {12, 0, 1})->updateBoardResult;
    ASSERT_EQ(result.freeDartedResults.size(), 1);
    EXPECT_EQ(result.freeDartedResults[0].GetTilePosition(), partner);
    Match(board, {0, 0, 0}, {4, 0, 0});
    EXPECT_EQ(board.GetGameState(), GameState::Won);
}

TEST(GameModel, WatermarkOfADartedPartnerIsCountedOnce) {
    LevelData level = DrawLevel({{"aa..aa..cc..cc", "aa..aa..cc..cc"}, {"bb..........bb", "bb..........bb"}});
    GameModel board(level, {});
    const TileRef partner = board[{0, 0, 0}];
    partner->watermark = true;
    board.HitTileWithDart({4, 0, 0});
    EXPECT_EQ(board.GetCollectedWatermarks(), 1);
    board.SelectTileAt({0, 0, 1});
    board.SelectTileAt({12, 0, 1});
    ASSERT_FALSE(board.HasTile({0, 0, 0}));
    board.AddTile(partner);   // puts the tile back, as undo does
    board.RestoreGoals(*partner);
    EXPECT_EQ(board.GetCollectedWatermarks(), 1);
}

TEST(GameModel, ExpiredComboDoesntRaiseTheScoreOfATeddy) {
    LevelData level = DrawLevel({{"HHEEHH..aa..aa", "HHEEHH..aa..aa"}});
    GameModel board(level, {});
    Engine::Clock::Stop();
    board.GetComboCounterModel().ActivateSpecialMode();
    for (int frame = 0; frame < 160; ++frame) Engine::Clock::BeginFrame(0.25);
    board.SelectTileAt({0, 0, 0});
    EXPECT_EQ(board.GetTeddyGoalTilesLeft(), 0);
    EXPECT_EQ(board.GetGameScore(), GameModel::BaseTeddyScore + GameModel::ExtraScorePerTile * 3);   // three tiles are left
}

TEST(GameModel, DartCollectsTheGoldOfABlockedPartner) {
    LevelData level = DrawLevel({{"bbGGbb..GG", "bbGGbb..GG"}, {"........aa..aa", "........aa..aa"}});
    GameModel board(level, {});
    board.HitTileWithDart({2, 0, 0});
    EXPECT_TRUE(board.HasTile({8, 0, 0}));
    EXPECT_EQ(board.GetGameState(), GameState::Won);
}

TEST(GameModel, DartsReachTilesThatAreOnlyBlockedAtTheirSides) {
    LevelData level =
        DrawLevel({{"aaaaaannuuffaaEEEEaa..XX", "aaaaaannuuffaaEEEEaa..XX"}, {"....bb..bb", "....bb..bb"}});
    GameModel board(level, {});
    std::vector<int> columns;
    for (const auto& tile : board.GetDartableTiles()) columns.push_back(tile->GetBounds().position.x);
    EXPECT_EQ(columns, (std::vector{0, 2, 12, 14, 16, 18, 4, 8}));

    const auto dart = board.HitTileWithDart({14, 0, 0});
    EXPECT_EQ(dart.teddyOrLuggage->GetBounds().position.x, 14);
    EXPECT_EQ(dart.boardResult->freeTeddyResults.size(), 2);
    EXPECT_THROW(board.HitTileWithDart({22, 0, 0}), std::runtime_error);
}

TEST(GameModel, UndoneMatchesCountAsGoalsAgain) {
    LevelData level = DrawLevel({{"aabb..bbaa", "aabb..bbaa"}, {".aa....aa.", ".aa....aa."}});
    GameModel board(level, {});
    const int goal = board.GetMatchGoalTilesLeft();
    const auto match = Match(board, {1, 0, 1}, {7, 0, 1});
    const TilePosition covered = {0, 0, 0};
    EXPECT_FALSE(board[covered]->IsBlocked());

    for (const auto& tile : {match->tileA, match->tileB}) {
        board.AddTile(tile);
        board.RestoreGoals(*tile);
        tile->Reset();
    }
    board.UpdateTileNeighbours();
    EXPECT_EQ(board.GetMatchGoalTilesLeft(), goal);
    EXPECT_TRUE(board[covered]->IsBlocked());
    EXPECT_NO_THROW(Match(board, {1, 0, 1}, {7, 0, 1}));
}

TEST(GameModel, RunningOutOfTimeIsReportedOnce) {
    LevelData level = DrawLevel({{"aa..aa..II", "aa..aa..II"}});
    level.timeToClear = 10;
    GameModel board(level, {});
    EXPECT_FALSE(board.UpdateTimeLeft(9));
    const auto tapped = std::get<SpecialTileResult>(board.SelectTileAt({8, 0, 0}));
    const double won = std::get<TimeSpecialResult>(tapped.specialResult).time;
    EXPECT_GT(won, 0);
    EXPECT_EQ(board.GetTimedSecondsLeft(), 1 + won);
    EXPECT_FALSE(board.HasTile({8, 0, 0}));
    EXPECT_TRUE(board.UpdateTimeLeft(1 + won));
    EXPECT_FALSE(board.UpdateTimeLeft(1));
}

TEST(GameModel, TileIsHiddenIfAllItsCellsAreCovered) {
    LevelData level = DrawLevel({{".oo...oo...oo.", ".oo...oo...oo."},
                                 {"oooo...oo.oo..", "oooo...oo.oo.."},
                                 {"............oo", "............oo"}});
    GameModel board(level, {});
    EXPECT_TRUE(board.IsTileCompletelyCovered({1, 0, 0}));
    EXPECT_FALSE(board.IsTileCompletelyCovered({6, 0, 0}));
    EXPECT_TRUE(board.IsTileCompletelyCovered({11, 0, 0}));
}

TEST(GameModel, TilesInARectangleAreFound) {
    LevelData level = DrawLevel({{"aabbaa....bb", "aabbaa....bb"}});
    GameModel board(level, {});
    const TileRef left = board[{0, 0, 0}], middle = board[{2, 0, 0}], right = board[{4, 0, 0}];
    const struct {
        TileBounds place;
        TileList tiles;
        bool isBlockedThere, isFreeWithoutLeftAndMiddle;
    } cases[] = {
        {{1, 1, 0, 2, 2, 1}, {left, middle}, true, true},
        {{3, 0, 0, 3, 1, 1}, {middle, right}, true, false},
        {{0, 0, 0, 2, 2, 1}, {left}, false, true},   // the middle tile only touches this rectangle
        {{0, 0, 1, 6, 2, 1}, {}, false, true},
    };
    for (const auto& [place, tiles, isBlockedThere, isFreeWithoutLeftAndMiddle] : cases) {
        SCOPED_TRACE(place.ToString());
        EXPECT_EQ(board.TilesIntersectingWithTileBounds(place), tiles);
        EXPECT_EQ(board.TileBoundsIntersectWithAnyTile(place), !tiles.empty());
        EXPECT_EQ(board.TileBoundsIntersectWithAnyTile(place, true), isBlockedThere);
        EXPECT_FALSE(board.TileBoundsIntersectWithAnyTile(place, true, middle));
        EXPECT_EQ(board.OverlapsAnyTile(place, false, {left, middle}), !isFreeWithoutLeftAndMiddle);
    }
    board.ClearTile(left);
    EXPECT_FALSE(GameModel::TileBoundsIntersectWithTile({0, 0, 0, 2, 2, 1}, left.get()));
    EXPECT_FALSE(GameModel::TileBoundsIntersectWithTile({0, 0, 0, 2, 2, 1}, nullptr));
}
