#pragma once

#include <optional>
#include <stdexcept>
#include <vector>

#include "game/board/model/GameModel.h"

namespace Corvex::Zuzivaz::Sampling {

using TileDataTuple = Tuple<MatchableTileRef, MatchableTileRef>;

// A move. Only one of the two fields is set.
struct SelectResult {
    std::shared_ptr<SpecialTileModel> specialToTake;
    std::optional<TileDataTuple> pairToTake;
};

class NoMoveError : public std::runtime_error {
public:
    NoMoveError() : runtime_error("No selectable tiles found.") {}
};

// An automatic player that measures how difficult boards are. Select() throws a NoMoveError if it finds no move.
class SamplerLogic {
public:
    virtual ~SamplerLogic() = default;
    virtual SelectResult Select(const GameModel& model) const = 0;

protected:
    static std::optional<TileDataTuple> ChooseRandomPair(std::vector<MatchableTileRef> tiles, const GameModel& model);
    static SelectResult TakeOrGiveUp(std::optional<TileDataTuple> pair);
};

// Makes random moves. If there are special tiles, every second move uses one of them on average.
class DumbSamplerLogic : public SamplerLogic {
public:
    SelectResult Select(const GameModel& model) const override { return Pick(model); }
    static SelectResult Pick(const GameModel& model);
};

// Prefers matches that may free other tiles, and never uses special tiles.
class NotSoDumbSamplerLogic : public SamplerLogic {
public:
    SelectResult Select(const GameModel& model) const override;

protected:
    // If this returns nothing, Select() chooses a random pair.
    virtual std::optional<TileDataTuple> ChoosePair(const GameModel& model) const;
};

// Chooses the two matching tiles with the largest distance.
class NotSoDumbSamplerLogicProximity : public NotSoDumbSamplerLogic {
    std::optional<TileDataTuple> ChoosePair(const GameModel& model) const override;
};

// Chooses the pair with the highest tile. If several pairs are equal, chooses the first one.
class NotSoDumbSamplerLogicHeight : public NotSoDumbSamplerLogic {
    std::optional<TileDataTuple> ChoosePair(const GameModel& model) const override;
};

// Chooses the pair with the highest tile. If several pairs are equal, chooses one of them at random.
class NotSoDumbSamplerLogicVariant01 : public NotSoDumbSamplerLogic {
    std::optional<TileDataTuple> ChoosePair(const GameModel& model) const override;
};

}  // namespace Corvex::Zuzivaz::Sampling
