#pragma once

#include "game/foundation/extensions/LocalNow.h"

namespace Corvex {

// Each day's tasks and tile sets end at three in the night, by the device's clock. What begins after midnight lasts until the
// next one.
inline double GetSecondsToReset() {
    using namespace std::chrono_literals;
    const auto now = Extension::GetLocalNow();
    const auto reset = std::chrono::floor<std::chrono::days>(now) + std::chrono::days(1) + 3h;
    return std::chrono::duration<double>(reset - now).count();
}

// A reset that is further away than one can be was noted while the clock went ahead; a day more may be a journey.
inline bool IsDayOver(double secondsLeft) {
    constexpr std::chrono::duration<double> longest = std::chrono::hours(27 + 24);
    return secondsLeft <= 0 || secondsLeft > longest.count();
}

}  // namespace Corvex
