#pragma once

#include <random>

#include "game/board/sampling/SamplerLogic.h"

namespace Levels {

using Corvex::Zuzivaz::GameModel;
using Corvex::Zuzivaz::Sampling::SamplerLogic;
using Corvex::Zuzivaz::Sampling::SelectResult;

// Simulated players, with which levels are measured.

// Takes any pair, and uses special tiles as soon as they are free, as the tutorial suggests. This wastes bombs, which help most
// when no pair is left.
class HastyPlayer : public SamplerLogic {
public:
    SelectResult Select(const GameModel& model) const override;
};

// A hasty player who waits before each move like a real player, so that combos and scores are realistic.
class SlowPlayer : public HastyPlayer {
public:
    SelectResult Select(const GameModel& model) const override;

private:
    mutable std::mt19937 random;
};

// Prefers pairs that free many tiles, and keeps special tiles until no pair is left.
class CarefulPlayer : public SamplerLogic {
public:
    SelectResult Select(const GameModel& model) const override;

private:
    // How much a player cares about the advantages of a pair. This is different in each game.
    struct Priorities {
        float below = 0;      // for each tile below the pair
        float beside = 0;     // for each blocked tile beside the pair
        float height = 0;     // for each layer
        float complete = 0;   // if all tiles with the same face are free, so that none of them can be left without a partner
        float mistakes = 0;   // the player misjudges each pair by up to this value
    };
    float Judge(const Corvex::Zuzivaz::MatchableTileModel& tile) const;

    mutable Priorities priorities;
};

}  // namespace Levels
