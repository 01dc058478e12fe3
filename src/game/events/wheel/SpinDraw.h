#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/liveops/CorvexEvent.h"
#include "game/config/records/Bundle.h"

namespace Corvex {

// The prizes on a wheel, and the wedge where it will stop. Both depend only on the seed, so
// the player can't change them by opening the wheel again.
struct SpinDraw {
    using Reward = LuckyWheel::Reward;

    SpinDraw() = default;
    SpinDraw(const LuckyWheel& wheel, int seed);

    // Empty for wedges without a prize. If such a wedge is drawn, the next wedge with a prize wins.
    std::vector<std::optional<Reward>> wedges;
    std::vector<Bundle> prizes;   // the prize of each wedge
    int winIndex = 0;
    int respinIndex = -1;         // the wedge that wins if the player spins again; -1 if there is no second spin
    int jackpotIndex = 0;

    double randomNumber = 0;     // the number that decides the prize, from 0 to 100
    std::string analyticsText;   // describes the wedges and the result for analytics

    const Reward& GetWinReward() const { return *wedges[winIndex]; }
    const Bundle& GetPrize() const { return prizes[winIndex]; }
    bool IsJackpot() const { return GetWinReward().wedgeType == LuckyWheel::WedgeType::White; }

private:
    void LayOut(const LuckyWheel& wheel, int seed);
    void Draw(int seed);
    void FindPrizes();
    int FindNextWedgeWithPrize(int index) const;
};

}  // namespace Corvex
