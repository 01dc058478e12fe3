#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/board/DrawnLevel.h"
#include "game/board/TestHost.h"
#include "game/board/content/WorldData.h"

using namespace Corvex::Zuzivaz;

// Checks that neighbours and remaining goals are up to date, and that every tile has a partner.
static void CheckBoard(GameModel& board) {
    std::map<TileRef, NeighbourFlags> neighbours;
    for (const auto& tile : board.GetAvailableTiles()) neighbours[tile] = tile->GetNeighbourFlags();
    board.UpdateTileNeighbours();
    for (const auto& [tile, flags] : neighbours) ASSERT_EQ(tile->GetNeighbourFlags(), flags) << tile->ToString();

    ASSERT_EQ(std::ranges::distance(board.GetTiles<TeddyTileModel>()), board.GetTeddyGoalTilesLeft());
    ASSERT_EQ(std::ranges::distance(board.GetTiles<TrunkTileModel>()), board.GetTrunksLeft());
    std::map<int, int> counts;
    for (const auto& tile : board.GetTiles<MatchableTileModel>()) counts[tile->GetLookupNumber()] += !tile->hasLostPartner;
    for (const auto& [number, count] : counts) ASSERT_EQ(count % 2, 0) << number;
}

// Returns the place and the lookup number of each tile.
static std::set<std::string> GetFaces(const GameModel& board) {
    std::set<std::string> faces;
    for (const auto& tile : board.GetAvailableTiles()) {
        const auto* matchable = tile->As<MatchableTileModel>();
        faces.insert(fmt::format("{} {}", tile->GetBounds().ToString(), matchable ? matchable->GetLookupNumber() : -1));
    }
    return faces;
}

static void Undo(GameModel& board, const MatchResult& match) {
    for (const MatchableTileRef& tile : {match.tileA, match.tileB}) {
        board.AddTile(tile);
        board.RestoreGoals(*tile);
        tile->Reset();
    }
    board.UpdateTileNeighbours();
}

TEST(RandomPlay, BoardStaysConsistentInRandomGames) {
    Engine::Clock::Stop();
    Engine::Log::SetPrinting(false);
    TestHost host;
    host.consumables.powerUpBomb.blastedPairs = 2;
    const auto world = LoadWorld("venice");
    std::mt19937 random(1);
    const auto pick = [&](const TileList& tiles) { return tiles[random() % tiles.size()]->GetBounds().position; };

    for (int game = 0; game < 300; ++game) {
        LevelData level = *world->levels[game % world->levels.size()];
        level.tilesDefinition.forceDotsQuartets = level.tilesDefinition.forceBambooQuartets = true;
        GameModel board(level, {.seed = game, .boosters = {BoostTypes::TwoAdditionalBombs}});
        for (int move = 0; move < 200 && board.GetGameState() == GameState::Ongoing; ++move) {
            TileList free;
            for (const auto& tile : board.GetPlayableTiles()) {
                if (tile->Is<MatchableTileModel>() || tile->Is<SpecialTileModel>()) free.push_back(tile);
            }
            const auto before = GetFaces(board);
            switch (random() % 20) {
                case 0: {
                    const bool canExecute = board.CanExecute(SpecialType::Bomb);
                    board.ExecuteSpecial(SpecialType::Bomb, false);
                    ASSERT_EQ(GetFaces(board) != before, canExecute);
                    break;
                }
                case 1:
                    if (!board.CanExecute(SpecialType::Dart)) break;
                    board.HitTileWithDart(pick(board.GetDartableTiles()));
                    ASSERT_NE(GetFaces(board), before);
                    break;
                case 2: {
                    const bool canExecute = board.CanExecute(SpecialType::Shuffle);
                    for (auto steps = board.ExecuteShuffle(0, 1); steps.Advance();) Engine::Clock::Advance(1);
                    if (!canExecute) ASSERT_EQ(GetFaces(board), before);
                    break;
                }
                default:
                    const TapResult result = board.SelectTileAt(pick(free));
                    const auto* match = std::get_if<MatchTileResult>(&result);
                    const bool isAlone = match && match->matchResult->updateBoardResult.freeTeddyResults.empty() &&
                                         match->matchResult->updateBoardResult.freeDartedResults.empty() &&
                                         match->matchResult->updateBoardResult.packedLuggageResults.empty();
                    if (isAlone && random() % 4 == 0) Undo(board, *match->matchResult);
            }
            CheckBoard(board);
            ASSERT_FALSE(HasFatalFailure()) << "game " << game << ", move " << move;
        }
    }
}
