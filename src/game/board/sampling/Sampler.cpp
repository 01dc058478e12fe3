#include "game/board/sampling/Sampler.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "game/board/content/LevelData.h"
#include "game/board/sampling/SampleResult.h"
#include "game/board/sampling/SamplerLogic.h"

namespace Corvex::Zuzivaz::Sampling {
namespace {

struct SamplingScope {   // Sampler::IsSampling() returns true as long as this exists
    SamplingScope() { Sampler::isSampling = true; }
    ~SamplingScope() { Sampler::isSampling = false; }
};

// Counts a finished game. For lost games, also notes which share of the level's tiles was removed.
void AddGame(SampleResult& result, const GameModel& game, int tileCount) {
    const int tilesTaken = tileCount - game.GetUserPlayableTileCount();
    result.tilesTaken += tilesTaken;
    if (game.GetGameState() == GameState::Won) {
        ++result.winAmount;
        return;
    }
    const float removedShare = static_cast<float>(tilesTaken) / static_cast<float>(tileCount);
    ++result.lostAmount;
    result.removedShareSumWhenLost += removedShare;
    result.minRemovedShareWhenLost = std::min(result.minRemovedShareWhenLost, removedShare);
    result.maxRemovedShareWhenLost = std::max(result.maxRemovedShareWhenLost, removedShare);
}

}  // namespace

// Tools play levels automatically, to find out how difficult they are. Makes moves until the game is won or lost. `samplerLogic`
// chooses the moves, like a player.
void Sampler::Play(GameModel& game, const SamplerLogic& samplerLogic) {
    game.CheckGameState();   // the game may be over before the first move
    try {
        while (game.GetGameState() == GameState::Ongoing) {
            const SelectResult move = samplerLogic.Select(game);
            if (move.specialToTake) {
                game.SelectTileAt(move.specialToTake->GetBounds().position);   // also checks the game state
            } else {
                game.MatchTiles(move.pairToTake->item1, move.pairToTake->item2, /*isDarting=*/false);
                game.CheckGameState();
            }
        }
    } catch (const NoMoveError&) {
        // Some logics never use special tiles. They have lost when only these are left, although a player could go on.
    }
}

// Measures how difficult a level is with this seed, the number from which its board is built. For this, plays the board
// `samplingAmount` times, and counts the wins.
SampleResult Sampler::Sample(std::int32_t seed, int samplingAmount) const {
    const SamplingScope samplingMode;   // as long as this exists, boards depend on nothing but their seed, and skip slow checks
    const GameModel board(levelData, {.seed = seed, .createSolvableConfiguration = mustBeSolvable});
    const int tileCount = board.GetUserPlayableTileCount();

    SampleResult result = {.levelName = levelData.name,
                           .samplerLogicName = Engine::DemangleTypeName(typeid(samplerLogic)),
                           .seedNo = seed};
    for (int i = 0; i < samplingAmount; ++i) {
        GameModel game(board);   // not a copy, but a new game with the same tiles
        Play(game, samplerLogic);
        AddGame(result, game, tileCount);
    }
    result.samplingCompleted = true;
    return result;
}

}  // namespace Corvex::Zuzivaz::Sampling
