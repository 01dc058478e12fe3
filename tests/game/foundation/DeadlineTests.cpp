#include "game/foundation/extensions/Deadline.h"

#include <gtest/gtest.h>

namespace Corvex {

using namespace std::chrono_literals;

TEST(Deadline, HasPassedWhenItsTimeHasComeOrCantHaveBeenMeant) {
    Engine::Clock::Stop();
    const struct {
        std::chrono::seconds left, longest;
        double seen;
    } cases[] = {
        {30min, 30min, 1800},
        {1s, 30min, 1},
        {0s, 30min, 0},
        {-24h, 30min, 0},
        {40min, 30min, 2400},        // a clock is put right by some minutes every now and then
        {24h * 365, 30min, 0},       // it was a year ahead
        {24h * 365, 24h * 400, 24 * 365 * 3600},
    };
    for (const auto& [left, longest, seen] : cases) {
        const Deadline deadline(Engine::Clock::GetUtc() + left, longest);
        EXPECT_EQ(deadline.GetSecondsLeft(), seen) << left.count() << " of " << longest.count();
        EXPECT_EQ(deadline.HasPassed(), seen == 0);
    }
}

}  // namespace Corvex
