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

// Lets an automatic player make moves until the level is won or lost.
void Sampler::Play(GameModel& game, const SamplerLogic& samplerLogic) {
    game.CheckGameState();
    try {
        while (game.GetGameState() == GameState::Ongoing) {
            const SelectResult move = samplerLogic.Select(game);
            if (move.specialToTake) {
                game.SelectTileAt(move.specialToTake->GetBounds().position);
            } else {
                game.MatchTiles(move.pairToTake->item1, move.pairToTake->item2, /*isDarting=*/false);
                game.CheckGameState();
            }
        }
    } catch (const NoMoveError&) {   // the level is lost: only special tiles are left to play, and samplerLogic never uses them
    }
}

// Plays the seed's board several times, and counts the wins. For lost games, also notes which share of the tiles was removed.
SampleResult Sampler::Sample(std::int32_t seed, int samplingAmount) const {
    const SamplingScope scope;
    const GameModel board(levelData, {.seed = seed, .createSolvableConfiguration = createSolvableConfiguration});
    const int tileCount = board.GetUserPlayableTileCount();

    SampleResult result = {.levelName = levelData.name,
                           .samplerLogicName = Engine::DemangleTypeName(typeid(samplerLogic)),
                           .seedNo = seed};
    for (int i = 0; i < samplingAmount; ++i) {
        GameModel game(board);
        Play(game, samplerLogic);
        const int tilesTaken = tileCount - game.GetUserPlayableTileCount();
        result.tilesTaken += tilesTaken;
        if (game.GetGameState() == GameState::Won) {
            ++result.winAmount;
            continue;
        }
        const float share = static_cast<float>(tilesTaken) / static_cast<float>(tileCount);
        ++result.lostAmount;
        result.tilesPlayedPCTSum += share;
        result.minTilesPlayedWhenLostPCT = std::min(result.minTilesPlayedWhenLostPCT, share);
        result.maxTilesPlayedWhenLostPCT = std::max(result.maxTilesPlayedWhenLostPCT, share);
    }
    result.samplingCompleted = true;
    return result;
}

}  // namespace Corvex::Zuzivaz::Sampling
