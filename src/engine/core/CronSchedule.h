#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Clock.h"

namespace Engine {

// When something happens again and again, in UTC: minute, hour, day of the month, month and day of the week, all of
// which must match. "0 10 * * MON-FRI" is ten o'clock on working days.
//
// Each takes lists, ranges and steps; months and weekdays have names. L is the last day of a month, L-2 the day two
// before it, FRIL the last Friday and FRI#2 the second. @monthly, @daily and the like are whole schedules.
class CronSchedule {
public:
    explicit CronSchedule(std::string_view text);   // throws std::invalid_argument

    std::optional<UtcTime> GetNext(UtcTime after) const;        // the first time later than that
    std::optional<UtcTime> GetPrevious(UtcTime before) const;   // the last one earlier
    const std::string& GetText() const { return text; }

private:
    void AddDay(std::string_view item);
    void AddWeekday(std::string_view item);
    bool Includes(std::chrono::year_month_day date) const;

    std::string text;

    // A bit for each number.
    std::uint64_t minutes = 0, hours = 0, days = 0, months = 0, weekdays = 0;
    std::uint64_t daysFromLast = 0;
    std::uint64_t lastWeekdays = 0;
    std::array<std::uint64_t, 5> numberedWeekdays = {};   // the first, second…
};

}  // namespace Engine
