#pragma once

#include <algorithm>
#include <chrono>

#include "engine/core/Clock.h"

namespace Corvex {

// Until when something lasts, or has to wait. That was written down once, perhaps while the clock went ahead: so whoever reads it
// says how long it may last at most, and it has passed if more than that is left. An hour more is a clock that was put right.
class Deadline {
public:
    using Seconds = std::chrono::duration<double>;

    Deadline(Engine::UtcTime end, Seconds longest) : end(end), longest(longest) {}

    bool HasPassed() const { return GetSecondsLeft() <= 0; }
    double GetSecondsLeft() const {   // 0 once it has passed
        const Seconds left = end - Engine::Clock::GetUtc();
        return left > longest + std::chrono::hours(1) ? 0 : std::max(left.count(), 0.0);
    }

private:
    Engine::UtcTime end;
    Seconds longest;
};

}  // namespace Corvex
