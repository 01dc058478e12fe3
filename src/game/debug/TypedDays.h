#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string_view>

namespace Corvex {

// Reads how many levels were won on which days. If `day` is set, `counts` is the number for that day. Otherwise, `counts` is a
// list of numbers for the days before `oldest`, the latest day first.
//
// `day` can be "24-12-2019", or a Unix time in milliseconds. "24-12" and "24" mean the last such date. If `day` can't be read,
// the result is empty.
using WonLevels = std::map<std::chrono::sys_time<std::chrono::milliseconds>, int>;
WonLevels ReadWonLevels(std::string_view day, std::string_view counts, std::chrono::sys_days today,
                        std::optional<std::chrono::sys_days> oldest);

}  // namespace Corvex
