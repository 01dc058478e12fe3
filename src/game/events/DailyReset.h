#pragma once

#include "game/foundation/extensions/LocalNow.h"

namespace Corvex {

// Each day's tasks and tile sets end at three in the night, by the device's clock. What begins after midnight lasts until the
// next one.
inline double GetSecondsToReset() {
    using namespace std::chrono_literals;
    return std::chrono::duration<double>(Extension::GetTomorrowAt(3h) - Engine::Clock::GetUtc()).count();
}

}  // namespace Corvex
