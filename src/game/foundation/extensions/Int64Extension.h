#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/Clock.h"

namespace Corvex::Extension {

// Dates are stored as Unix timestamps in milliseconds. 0 means that there is no date.
class Int64Extension {
public:
    static constexpr std::int64_t minEpochMs = 0;
    static constexpr std::int64_t maxEpochMs = 253402300799999;   // the end of the year 9999

    static bool IsValidEpochMs(std::int64_t timestamp) { return minEpochMs < timestamp && timestamp < maxEpochMs; }
    static std::optional<Engine::UtcTime> ToValidDateTime(std::int64_t timestamp, bool asLocal);
    static Engine::UtcTime ToDateTime(std::int64_t timestamp, bool asLocal);   // asLocal: `timestamp` is in local time, not in UTC
    static std::string AsTimeAgo(std::int64_t timestamp);                      // "3 hours ago"
};

}  // namespace Corvex::Extension
