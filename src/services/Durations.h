#pragma once

#include <cstdint>

namespace Services {

// In milliseconds, as all of the services' times are.
constexpr std::int64_t second = 1000, minute = 60 * second, hour = 60 * minute, day = 24 * hour, week = 7 * day;
constexpr std::int64_t firstMonday = 4 * day;   // of Unix time

}  // namespace Services
