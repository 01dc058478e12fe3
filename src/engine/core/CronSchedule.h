#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Clock.h"

namespace Engine {

// A repeated event in cron syntax, in UTC. The fields are minute, hour, day of the month, month and day of the week,
// and all of them must match. For example, "0 10 * * MON-FRI" is ten o'clock on working days.
//
// All fields support lists, ranges and steps. Months and weekdays can be written as names. L is the last day of a month
// and L-2 the day two days before it. FRIL is the last Friday of a month and FRI#2 the second one. Macros such as
// @monthly and @daily replace all five fields.
class CronSchedule {
public:
    explicit CronSchedule(std::string_view text);   // throws std::invalid_argument

    std::optional<UtcTime> GetNext(UtcTime after) const;        // the first time after `after`
    std::optional<UtcTime> GetPrevious(UtcTime before) const;   // the last time before `before`
    const std::string& GetText() const { return text; }

private:
    void AddDay(std::string_view item);
    void AddWeekday(std::string_view item);
    bool Includes(std::chrono::year_month_day date) const;
    std::optional<UtcTime> GetLastTimeOfDay(std::chrono::sys_days day, std::chrono::sys_time<std::chrono::minutes> latest) const;

    std::string text;

    // One bit for each matching number.
    std::uint64_t minutes = 0, hours = 0, days = 0, months = 0, weekdays = 0;
    std::uint64_t daysFromLast = 0;                       // for L and L-2; bit 0 is the last day of the month
    std::uint64_t lastWeekdays = 0;                       // for FRIL, the last Friday of the month
    std::array<std::uint64_t, 5> numberedWeekdays = {};   // for FRI#2, the second Friday; its bit is in numberedWeekdays[1]
};

}  // namespace Engine
