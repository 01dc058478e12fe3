#pragma once

#include <algorithm>
#include <chrono>

#include "engine/core/Clock.h"

namespace Corvex {

// The end of a limited period, for example of a cooldown. If the device's clock was ahead when `end` was saved, the
// period would last far too long. So a deadline counts as passed if more than `maxDuration` is left. One extra hour is
// tolerated, in case the clock has been adjusted a little.
class Deadline {
public:
    using Seconds = std::chrono::duration<double>;

    Deadline(Engine::UtcTime end, Seconds maxDuration) : end(end), maxDuration(maxDuration) {}

    bool HasPassed() const { return GetSecondsLeft() <= 0; }
    double GetSecondsLeft() const {   // 0 if the deadline has passed
        const Seconds left = end - Engine::Clock::GetUtc();
        return left > maxDuration + std::chrono::hours(1) ? 0 : std::max(left.count(), 0.0);
    }

private:
    Engine::UtcTime end;
    Seconds maxDuration;
};

}  // namespace Corvex
