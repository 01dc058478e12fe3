#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/liveops/CorvexEvent.h"
#include "game/config/records/Bundle.h"

namespace Corvex {

// What lies on the wedges of a wheel, and at which of them it will stop. Both follow from the seed, before it turns.
struct SpinDraw {
    using Reward = LuckyWheel::Reward;

    SpinDraw() = default;
    SpinDraw(const LuckyWheel& wheel, int seed);

    std::vector<std::optional<Reward>> wedges;   // an empty one never wins: the next one does
    std::vector<Bundle> prizes;                  // that they show, and that are won
    int winIndex = 0;
    int respinIndex = -1;                        // at which it would stop another time; -1: there is none
    int jackpotIndex = 0;

    double value = 0;                            // the draw, in percent
    std::string record;                          // all of it, for analytics

    const Reward& GetWinReward() const { return *wedges[winIndex]; }
    const Bundle& GetPrize() const { return prizes[winIndex]; }
    bool IsJackpot() const { return GetWinReward().wedgeType == LuckyWheel::WedgeType::White; }

private:
    void LayOut(const LuckyWheel& wheel, int seed);
    void Draw(int seed);
    int FindFilled(int index) const;
};

}  // namespace Corvex
