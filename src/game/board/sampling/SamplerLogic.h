#pragma once

#include <optional>
#include <stdexcept>
#include <vector>

#include "game/board/model/GameModel.h"

namespace Corvex::Zuzivaz::Sampling {

using TileDataTuple = Tuple<MatchableTileRef, MatchableTileRef>;

// One move: either of the two.
struct SelectResult {
    std::shared_ptr<SpecialTileModel> specialToTake;
    std::optional<TileDataTuple> pairToTake;
};

class NoMoveError : public std::runtime_error {
public:
    NoMoveError() : runtime_error("No selectable tiles found.") {}
};

// A simple player, to measure how hard boards are. Who finds no move at all throws a NoMoveError.
class SamplerLogic {
public:
    virtual ~SamplerLogic() = default;
    virtual SelectResult Select(const GameModel& model) const = 0;

protected:
    static std::optional<TileDataTuple> PlayMatch(std::vector<MatchableTileRef> tiles, const GameModel& model);
    static SelectResult Require(std::optional<TileDataTuple> pair);
};

// Takes anything: half of the time a special tile, if there is one.
class DumbSamplerLogic : public SamplerLogic {
public:
    SelectResult Select(const GameModel& model) const override { return Pick(model); }
    static SelectResult Pick(const GameModel& model);
};

// Prefers pairs whose first tile holds others down, and never uses special tiles.
class NotSoDumbSamplerLogic : public SamplerLogic {
public:
    SelectResult Select(const GameModel& model) const override;

protected:
    virtual std::optional<TileDataTuple> ChoosePair(const GameModel& model) const;   // or none: then any will do
};

// Takes the two tiles that lie farthest apart.
class NotSoDumbSamplerLogicProximity : public NotSoDumbSamplerLogic {
    std::optional<TileDataTuple> ChoosePair(const GameModel& model) const override;
};

// Takes the first pair that reaches highest, above the ground.
class NotSoDumbSamplerLogicHeight : public NotSoDumbSamplerLogic {
    std::optional<TileDataTuple> ChoosePair(const GameModel& model) const override;
};

// Takes any of the pairs that reach highest.
class NotSoDumbSamplerLogicVariant01 : public NotSoDumbSamplerLogic {
    std::optional<TileDataTuple> ChoosePair(const GameModel& model) const override;
};

}  // namespace Corvex::Zuzivaz::Sampling
