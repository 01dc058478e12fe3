#pragma once

#include "game/foundation/extensions/LocalNow.h"

namespace Corvex {

// How long daily tasks and tile sets last if they start now: until 3 a.m. tomorrow, on the device's clock. Between midnight and
// 3 a.m., the result is more than 24 hours.
inline double GetSecondsToReset() {
    using namespace std::chrono_literals;
    return std::chrono::duration<double>(Extension::GetTomorrowAt(3h) - Engine::Clock::GetUtc()).count();
}

}  // namespace Corvex
