#pragma once

#include <cstdint>

namespace Services {

// In milliseconds, like all times in the services.
constexpr std::int64_t second = 1000, minute = 60 * second, hour = 60 * minute, day = 24 * hour, week = 7 * day;
constexpr std::int64_t firstMonday = 4 * day;   // January 5, 1970, in Unix time

}  // namespace Services
