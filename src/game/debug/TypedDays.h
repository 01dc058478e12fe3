#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string_view>

namespace Corvex {

// How many levels were won on which days, as a tester types it. A day is "24-12-2019", "24-12" or "24", the last one that
// has been; or the milliseconds of its midnight. Without a day, the counts are those of the days before the oldest one that
// is known, one after another. What names no day gives nothing.
using WonLevels = std::map<std::chrono::sys_time<std::chrono::milliseconds>, int>;
WonLevels ReadWonLevels(std::string_view day, std::string_view counts, std::chrono::sys_days today,
                        std::optional<std::chrono::sys_days> oldest);

}  // namespace Corvex
