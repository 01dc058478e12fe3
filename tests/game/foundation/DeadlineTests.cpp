#include "game/foundation/extensions/Deadline.h"

#include <gtest/gtest.h>

namespace Corvex {

using namespace std::chrono_literals;

TEST(Deadline, DeadlineTooFarInTheFutureCountsAsPassed) {
    Engine::Clock::Stop();
    const struct {
        std::chrono::seconds left, maxDuration;
        double seen;
    } cases[] = {
        {30min, 30min, 1800},
        {1s, 30min, 1},
        {0s, 30min, 0},
        {-24h, 30min, 0},
        {40min, 30min, 2400},        // small corrections of the clock are accepted
        {24h * 365, 30min, 0},       // the clock was a year ahead
        {24h * 365, 24h * 400, 24 * 365 * 3600},
    };
    for (const auto& [left, maxDuration, seen] : cases) {
        const Deadline deadline(Engine::Clock::GetUtc() + left, maxDuration);
        EXPECT_EQ(deadline.GetSecondsLeft(), seen) << left.count() << " of " << maxDuration.count();
        EXPECT_EQ(deadline.HasPassed(), seen == 0);
    }
}

}  // namespace Corvex
