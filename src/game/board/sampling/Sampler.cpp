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

}  // namespace

// Lets an automatic player make moves until the level is won or lost. Some kinds of players never use special tiles. They have lost
// when nothing else is left to play, and samplerLogic throws a NoMoveError.
void Sampler::Play(GameModel& game, const SamplerLogic& samplerLogic) {
    game.CheckGameState();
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
    }
}

// Plays the seed's board several times, and counts the wins. For lost games, also notes which share of the tiles was removed.
SampleResult Sampler::Sample(std::int32_t seed, int samplingAmount) const {
    const SamplingScope samplingMode;   // as long as this exists, boards depend only on their seed, and skip slow checks
    const GameModel board(levelData, {.seed = seed, .createSolvableConfiguration = createSolvableConfiguration});
    const int tileCount = board.GetUserPlayableTileCount();

    SampleResult result = {.levelName = levelData.name,
                           .samplerLogicName = Engine::DemangleTypeName(typeid(samplerLogic)),
                           .seedNo = seed};
    for (int i = 0; i < samplingAmount; ++i) {
        GameModel game(board);   // not a copy, but a new game with the same tiles
        Play(game, samplerLogic);
        const int tilesTaken = tileCount - game.GetUserPlayableTileCount();
        result.tilesTaken += tilesTaken;
        if (game.GetGameState() == GameState::Won) {
            ++result.winAmount;
            continue;
        }
        const float share = static_cast<float>(tilesTaken) / static_cast<float>(tileCount);
        ++result.lostAmount;
        result.removedShareSumWhenLost += share;
        result.minRemovedShareWhenLost = std::min(result.minRemovedShareWhenLost, share);
        result.maxRemovedShareWhenLost = std::max(result.maxRemovedShareWhenLost, share);
    }
    result.samplingCompleted = true;
    return result;
}

}  // namespace Corvex::Zuzivaz::Sampling
