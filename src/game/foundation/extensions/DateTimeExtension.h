#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "engine/core/CronSchedule.h"

namespace Corvex::Extension {

using Engine::UtcTime;
using LocalTime = std::chrono::local_time<std::chrono::microseconds>;   // time in the device's time zone
using TimeSpan = std::chrono::microseconds;

// Converts dates, and formats the time that is left until a date.
class DateTimeExtension {
public:
    static constexpr UtcTime epochDate = {};

    static std::int64_t ToUnixMS(UtcTime dateTime);
    // These functions don't convert between time zones: 8 am local time becomes 8 am UTC, and the other way round.
    static std::int64_t ToUnixMS(LocalTime dateTime) { return ToUnixMS(AsSameUtc(dateTime)); }
    static LocalTime AsSameLocal(UtcTime d) { return LocalTime(d.time_since_epoch()); }
    static UtcTime AsSameUtc(LocalTime d) { return UtcTime(d.time_since_epoch()); }
    static UtcTime FloorTo(UtcTime dateTime, TimeSpan unit);

    static std::string FormatTimeLeft(UtcTime endTime);     // "1d 2h"
    static std::string DescribeTimeLeft(UtcTime endTime);   // "Ends in 1 day and 2 hours"
    static std::string AsRemainingTimeString(UtcTime objectiveDate);                    // minutes and seconds: "180:05"
    static std::string AsRemainingTimeString(TimeSpan timeSpan, bool includeSeconds);   // "5h 30m", "3d"

    static std::string ToCultureString(UtcTime dateTime);                               // "3/5/24, 7:08 AM"

    static int GetRemainingTimeDifference(UtcTime objectiveDate);                       // seconds, negative after that date
    static bool IsRemainingTimeElapsed(UtcTime objectiveDate) { return GetRemainingTimeDifference(objectiveDate) < 0; }
    // Returns true if the largest unit of a countdown to `dateTime` has changed since `lastTime`, for example from 3 days to 2.
    static bool HasCountdownChangedSince(UtcTime dateTime, UtcTime lastTime);

    // Returns the last scheduled time before `baseTime`. If there is none, logs that and returns an empty optional.
    static std::optional<UtcTime> GetPreviousOccurrence(const Engine::CronSchedule& expression, UtcTime baseTime);

    static std::string ToAnalyticsDateString(UtcTime dateTime);                         // "2024-03-05 07:08:09.25"
    static UtcTime FromAnalyticsDateString(const std::string& analyticsDate);

    // Ticks are units of 100 nanoseconds since the year 1, stored as text.
    static std::string ToTicks(UtcTime dateTime);
    static UtcTime FromTicks(const std::string& ticks);                                 // the year 1 if the text is invalid
};

}  // namespace Corvex::Extension
