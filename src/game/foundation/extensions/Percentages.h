#pragma once

#include <cmath>

namespace Corvex::Extension {

// As players see it: in larger steps the larger it is. What is nearly at the next step counts as that.
inline int RoundPercentage(double percentage) {
    const int step = percentage < 100 ? 5 : percentage < 200 ? 10 : 25;
    const double rest = std::fmod(percentage, step);
    const bool isNearNext = rest > 2 * step / 3.0;
    return static_cast<int>(std::lround(percentage - rest)) + (isNearNext ? step : 0);
}

}  // namespace Corvex::Extension
