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

}  // namespace Corvex
