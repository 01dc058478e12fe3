#include <gtest/gtest.h>

#include <map>
#include <random>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/board/DrawnLevel.h"
#include "game/board/TestHost.h"
#include "game/board/content/WorldData.h"

using namespace Corvex::Zuzivaz;

// Tiles know their neighbours, goals count what is left, and every tile has its partner.
static void CheckBoard(GameModel& board) {
    std::map<TileRef, NeighbourFlags> neighbours;
    for (const auto& tile : board.GetAvailableTiles()) neighbours[tile] = tile->GetNeighbourFlags();
    board.UpdateTileNeighbours();
    for (const auto& [tile, flags] : neighbours) ASSERT_EQ(tile->GetNeighbourFlags(), flags) << tile->ToString();

    ASSERT_EQ(std::ranges::distance(board.GetTiles<TeddyTileModel>()), board.GetTeddyGoalTilesLeft());
    ASSERT_EQ(std::ranges::distance(board.GetTiles<TrunkTileModel>()), board.GetTrunksLeft());
    std::map<int, int> counts;
    for (const auto& tile : board.GetTiles<MatchableTileModel>()) counts[tile->GetLookupNumber()] += !tile->isDarted;
    for (const auto& [number, count] : counts) ASSERT_EQ(count % 2, 0) << number;
}

static void Undo(GameModel& board, const MatchResult& match) {
    for (const MatchableTileRef& tile : {match.tileA, match.tileB}) {
        board.AddTile(tile);
        board.ReaddTile(*tile);
        tile->Reset();
    }
    board.UpdateTileNeighbours();
}

TEST(RandomPlay, KeepsTheBoardInOrder) {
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
            const TileList dartable = board.GetDartableTiles();
            TileList free;
            for (const auto& tile : board.GetPlayableTiles()) {
                if (tile->Is<MatchableTileModel>() || tile->Is<SpecialTileModel>()) free.push_back(tile);
            }
            switch (random() % 20) {
                case 0: board.ExecuteSpecial(SpecialType::Bomb, false); break;
                case 1:
                    if (!dartable.empty()) board.SelectTileToDart(pick(dartable));
                    break;
                case 2:
                    for (auto steps = board.ExecuteShuffle(0, 1); steps.Advance();) Engine::Clock::Advance(1);
                    break;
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
