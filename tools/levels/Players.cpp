#include "Players.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "game/board/model/GameModel.h"
#include "game/board/model/ToList.h"

namespace Levels {

using namespace Corvex::Zuzivaz;
using Sampling::TileDataTuple;

SelectResult HastyPlayer::Select(const GameModel& model) const {
    const auto specials = ToList(model.GetFreeTiles<SpecialTileModel>());
    if (!specials.empty()) return {.specialToTake = specials.front()};
    return TakeOrGiveUp(ChooseRandomPair(ToList(model.GetFreeTiles<MatchableTileModel>()), model));
}

// Lets the game's clock run before each move, because quick matches give a higher score.
SelectResult SlowPlayer::Select(const GameModel& model) const {
    constexpr double medianSeconds = 3.2, spread = 0.5;
    std::lognormal_distribution<> pause(std::log(medianSeconds), spread);
    for (double seconds = pause(random); seconds > 0; seconds -= Engine::Clock::longestFrame) {
        Engine::Clock::BeginFrame(std::min(seconds, Engine::Clock::longestFrame));
    }
    return HastyPlayer::Select(model);
}

// Looks at all possible pairs, and takes the best one.
SelectResult CarefulPlayer::Select(const GameModel& model) const {
    const auto draw = [](float least, float most) { return std::lerp(least, most, Engine::Random::Value()); };
    const bool isNewGame = model.GetMatchesDone() == 0;
    if (isNewGame) {   // each game has another player, with other priorities
        priorities = {.below = draw(0.3f, 1.5f),
                      .beside = draw(0.3f, 1.5f),
                      .height = draw(0, 1),
                      .complete = draw(0, 4),
                      .mistakes = draw(1, 5)};
    }

    std::optional<TileDataTuple> best;
    float bestValue = 0;
    for (const auto& freeTiles : model.GetFaceLookupTable().AllPlayableMatchingTilesWithMatches()) {
        const auto others = std::ranges::distance(model.GetFaceLookupTable().MatchingTiles(*freeTiles.front()));
        const bool isComplete = others + 1 == std::ssize(freeTiles);
        for (auto first = freeTiles.begin(); first != freeTiles.end(); ++first) {
            for (auto second = first + 1; second != freeTiles.end(); ++second) {
                const float value = Judge(**first) + Judge(**second) + (isComplete ? priorities.complete : 0) +
                                    draw(0, priorities.mistakes);
                if (best && value <= bestValue) continue;
                best = {*first, *second};
                bestValue = value;
            }
        }
    }
    if (best) return {.pairToTake = best};
    const auto specials = ToList(model.GetFreeTiles<SpecialTileModel>());
    if (specials.empty()) throw Sampling::NoMoveError();
    return {.specialToTake = specials.front()};
}

// Returns how useful it is to remove this tile.
float CarefulPlayer::Judge(const MatchableTileModel& tile) const {
    using enum NeighbourFlags;
    float value = priorities.height * static_cast<float>(tile.GetBounds().position.z);
    value += priorities.below * static_cast<float>(tile.GetNeighbours(LowerLayer).size());
    for (const NeighbourFlags side : {Left, Right}) {
        const auto isBlocked = [](const auto& neighbour) { return neighbour->IsBlocked(); };
        value += priorities.beside * static_cast<float>(std::ranges::count_if(tile.GetNeighbours(side), isBlocked));
    }
    return value;
}

}  // namespace Levels
