#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/Clock.h"

namespace Corvex::Extension {

// Moments as they are stored: Unix milliseconds. 0 stands for none.
class Int64Extension {
public:
    static constexpr std::int64_t minEpochMs = 0;
    static constexpr std::int64_t maxEpochMs = 253402300799999;   // the end of the year 9999

    static bool IsValidEpochMs(std::int64_t l) { return minEpochMs < l && l < maxEpochMs; }
    static std::optional<Engine::UtcTime> ToValidDateTime(std::int64_t l, bool asLocal);
    static Engine::UtcTime ToDateTime(std::int64_t l, bool asLocal);   // as local: l tells what local clocks show
    static std::string AsTimeAgo(std::int64_t timestamp);              // "3 hours ago"
};

}  // namespace Corvex::Extension
