#pragma once

#include <cmath>

namespace Corvex::Extension {

// Rounds a percentage, so that players see a simple number. The result is a multiple of 5 below 100 %, of 10 below 200 %, and of 25
// from 200 % on. Only rounds up in the last third before the next multiple: 13 becomes 10, and 14 becomes 15.
inline int RoundPercentage(double percentage) {
    const int step = percentage < 100 ? 5 : percentage < 200 ? 10 : 25;
    const double rest = std::fmod(percentage, step);
    const bool isNearNext = rest > 2 * step / 3.0;
    return static_cast<int>(std::lround(percentage - rest)) + (isNearNext ? step : 0);
}

}  // namespace Corvex::Extension
