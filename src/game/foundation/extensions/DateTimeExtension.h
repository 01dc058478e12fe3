#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "engine/core/CronSchedule.h"

namespace Corvex::Extension {

using Engine::UtcTime;
using LocalTime = std::chrono::local_time<std::chrono::microseconds>;   // what a clock on the wall shows
using TimeSpan = std::chrono::microseconds;

// Moments, and how the game writes the time that is left until them.
class DateTimeExtension {
public:
    static constexpr UtcTime epochDate = {};

    static std::int64_t ToUnixMS(UtcTime dateTime);
    static std::int64_t ToUnixMS(LocalTime dateTime) { return ToUnixMS(AsSameUtc(dateTime)); }   // as if it were UTC
    static LocalTime AsSameLocal(UtcTime d) { return LocalTime(d.time_since_epoch()); }         // the same digits
    static UtcTime AsSameUtc(LocalTime d) { return UtcTime(d.time_since_epoch()); }
    static UtcTime FloorTo(UtcTime dateTime, TimeSpan unit);

    static std::string GenerateShortDurationString(UtcTime endTime);                    // "1d 2h"
    static std::string GenerateLongDurationString(UtcTime endTime);                     // "Ends in 1 day and 2 hours"
    static std::string AsRemainingTimeString(UtcTime objectiveDate);                    // "180:05": minutes, seconds
    static std::string AsRemainingTimeString(TimeSpan timeSpan, bool includeSeconds);   // "5h 30m", "3d"

    static std::string ToCultureString(UtcTime dateTime);                               // "3/5/24, 7:08 AM"

    static int GetRemainingTimeDifference(UtcTime objectiveDate);                       // seconds, negative once past
    static bool IsRemainingTimeElapsed(UtcTime objectiveDate) { return GetRemainingTimeDifference(objectiveDate) < 0; }
    // Whether the largest unit of a countdown has moved on since it was last shown.
    static bool IsReadyToUpdateWorldTimeSince(UtcTime dateTime, UtcTime lastTime);

    // The last time of the schedule before that one. None, and a log line, if it has never been.
    static std::optional<UtcTime> GetPreviousOccurrence(const Engine::CronSchedule& expression, UtcTime baseTime);

    static std::string ToAnalyticsDateString(UtcTime dateTime);                         // "2024-03-05 07:08:09.25"
    static UtcTime FromAnalyticsDateString(const std::string& analyticsDate);

    // Times that are kept as texts: of 100 nanoseconds each, since the year 1.
    static std::string ToTicks(UtcTime dateTime);
    static UtcTime FromTicks(const std::string& ticks);                                 // long ago if it is damaged
};

}  // namespace Corvex::Extension
