#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>

#include "engine/core/Clock.h"

namespace Services {

// The backend's own time, in Unix milliseconds. A phone whose battery was empty begins in 1970, when nobody was in a club yet.
inline std::int64_t GetServerTime() {
    constexpr std::chrono::sys_days first = std::chrono::year(2015) / 1 / 1;
    return std::max<std::int64_t>(Engine::Clock::GetUnixMilliseconds(), std::chrono::milliseconds(first.time_since_epoch()).count());
}

}  // namespace Services
