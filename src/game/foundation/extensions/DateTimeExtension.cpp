#include "game/foundation/extensions/DateTimeExtension.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <limits>
#include <stdexcept>

#include <unicode/datefmt.h>

#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex::Extension {
namespace {

using namespace std::chrono;
using Engine::Clock;

// The parts of a time span, for example 1 day, 2 hours, 5 minutes and 0 seconds. For a negative time span, the parts are
// negative too.
struct Parts {
    explicit Parts(TimeSpan span) :
        days(static_cast<int>(duration_cast<std::chrono::days>(span).count())),
        hours(duration_cast<std::chrono::hours>(span).count() % 24),
        minutes(duration_cast<std::chrono::minutes>(span).count() % 60),
        seconds(duration_cast<std::chrono::seconds>(span).count() % 60) {}

    int days, hours, minutes, seconds;
};

// Returns the time that is left until `endTime`, or 0 if it has passed.
Parts GetTimeLeft(UtcTime endTime) { return Parts(std::max(endTime - Clock::GetUtc(), TimeSpan::zero())); }

bool IsNever(UtcTime endTime) { return DateTimeExtension::ToUnixMS(endTime) >= Int64Extension::maxEpochMs; }

// Returns for example "04:59", or "00:00" if the time is over.
std::string FormatMinutesAndSeconds(int seconds) {
    seconds = std::max(0, seconds);
    return fmt::format("{:02}:{:02}", seconds / 60, seconds % 60);
}

constexpr const char *dayKey = "time_day_abb", *hourKey = "time_hour_abb", *secondKey = "time_second_abb";
constexpr const char* minuteKey = "time_minute_app";   // this is how the texts spell it

std::string TwoUnits(int first, const char* firstKey, int second, const char* secondKey) {
    const auto write = [](int count, const char* key) { return fmt::format("{}{}", count, Translate(key)); };
    return Translate("time_twoUnits", write(first, firstKey), write(second, secondKey));
}

// Writes a date with milliseconds, such as "2024-03-05 07:08:09.250".
std::string WriteAllDigits(UtcTime dateTime) {
    const auto day = floor<days>(dateTime);
    const year_month_day date(day);
    const hh_mm_ss time(floor<milliseconds>(dateTime - day));
    return fmt::format("{:04}-{:02}-{:02} {:02}:{:02}:{:02}.{:03}", int(date.year()), unsigned(date.month()),
                       unsigned(date.day()), time.hours().count(), time.minutes().count(), time.seconds().count(),
                       time.subseconds().count());
}

}  // namespace

std::int64_t DateTimeExtension::ToUnixMS(UtcTime dateTime) {
    return duration_cast<milliseconds>(dateTime - epochDate).count();
}

UtcTime DateTimeExtension::FloorTo(UtcTime dateTime, TimeSpan unit) {
    if (unit == TimeSpan::zero()) return dateTime;
    constexpr UtcTime firstDate = sys_days(year(1) / 1 / 1);   // a Monday, so that weeks start on Mondays
    return dateTime - (dateTime - firstDate) % unit;
}

// Returns the time that is left in its two largest units, such as "1d 2h". Returns an empty text if `endTime` means "never".
std::string DateTimeExtension::FormatTimeLeft(UtcTime endTime) {
    if (IsNever(endTime)) return {};
    const Parts left = GetTimeLeft(endTime);
    if (left.days >= 1) return TwoUnits(left.days, dayKey, left.hours, hourKey);
    if (left.hours >= 1) return TwoUnits(left.hours, hourKey, left.minutes, minuteKey);
    return TwoUnits(left.minutes, minuteKey, left.seconds, secondKey);
}

// Returns a whole sentence with the time that is left, such as "Ends in 1 day and 2 hours".
std::string DateTimeExtension::DescribeTimeLeft(UtcTime endTime) {
    if (IsNever(endTime)) return {};
    const Parts left = GetTimeLeft(endTime);
    if (left.days >= 1) return Translate("offer_ends_in_days_hours_long", left.days, left.hours);
    if (left.hours >= 1) return Translate("offer_ends_in_hours_minutes_long", left.hours, left.minutes);
    return Translate("offer_ends_in_minutes_seconds_long", left.minutes, left.seconds);
}

std::string DateTimeExtension::AsRemainingTimeString(UtcTime objectiveDate) {
    return FormatMinutesAndSeconds(GetRemainingTimeDifference(objectiveDate));
}

// Returns a time span as a short text for a countdown: "3d", "5h 30m", or "04:59" in the last hour. Without `includeSeconds`, the
// last hour looks like "0h 4m".
std::string DateTimeExtension::AsRemainingTimeString(TimeSpan timeSpan, bool includeSeconds) {
    timeSpan = std::max(timeSpan, TimeSpan::zero());
    const Parts parts(timeSpan);
    if (parts.days >= 1) {
        const int startedDays = parts.days + 1;   // the day that has just begun counts, too: 2 days and 5 hours are "3d"
        return fmt::format("{}{}", startedDays, Translate("time_days_abb"));
    }
    const bool isLastHour = parts.hours == 0;
    if (!isLastHour || !includeSeconds) return Translate("timeLeft_h_m", parts.hours, parts.minutes);
    const UtcTime end = Clock::GetUtc() + timeSpan;
    return FormatMinutesAndSeconds(GetRemainingTimeDifference(end));   // rounded like in all other countdowns
}

// Returns the seconds until a date. They are negative if the date has passed.
int DateTimeExtension::GetRemainingTimeDifference(UtcTime objectiveDate) {
    const std::int64_t left = (floor<seconds>(objectiveDate) - floor<seconds>(Clock::GetUtc())).count();
    using Limits = std::numeric_limits<int>;
    // If the date means "never", the number of seconds doesn't fit into an int.
    return static_cast<int>(std::clamp<std::int64_t>(left, Limits::min(), Limits::max()));
}

// Tells whether a countdown has to be drawn again. It only shows the largest unit of the time until `dateTime`, for example the
// days, and was last drawn at `lastTime`.
bool DateTimeExtension::HasCountdownChangedSince(UtcTime dateTime, UtcTime lastTime) {
    const Parts leftAtLastTime(dateTime - lastTime), leftNow(dateTime - Clock::GetUtc());
    for (const auto unit : {&Parts::days, &Parts::hours, &Parts::minutes, &Parts::seconds}) {
        if (leftAtLastTime.*unit != 0) return leftAtLastTime.*unit > leftNow.*unit;
    }
    return false;
}

// Returns the last date before `baseTime` in a schedule, such as the latest Monday. Reports schedules that have none.
std::optional<UtcTime> DateTimeExtension::GetPreviousOccurrence(const Engine::CronSchedule& expression,
                                                                UtcTime baseTime) {
    if (const auto previous = expression.GetPrevious(baseTime)) return previous;
    Logger::Log(Logger::LogCode::None, "Can't get previous occurance for Cron data",
                fmt::format("{} from {}", expression.GetText(), ToAnalyticsDateString(baseTime)));
    return {};
}

// Returns a date and its time in the short form that is usual in the language of the phone, such as "3/5/24, 7:08 AM". The time
// is in UTC, whatever the phone's time zone is.
std::string DateTimeExtension::ToCultureString(UtcTime dateTime) {
    const auto style = icu::DateFormat::kShort;
    const std::unique_ptr<icu::DateFormat> format(icu::DateFormat::createDateTimeInstance(style, style));
    if (!format) return ToAnalyticsDateString(dateTime);   // the form of the language isn't available: "2024-03-05 07:08:09"
    format->setTimeZone(*icu::TimeZone::getGMT());
    icu::UnicodeString text;
    format->format(static_cast<UDate>(ToUnixMS(dateTime)), text);
    std::string utf8;
    return text.toUTF8String(utf8);
}

// Returns a date such as "2024-03-05 07:08:09.25". The fraction has no zeros at its end, and a whole second has no fraction.
std::string DateTimeExtension::ToAnalyticsDateString(UtcTime dateTime) {
    std::string text = WriteAllDigits(dateTime);
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}

// Reads a date that ToAnalyticsDateString() has written. Adds the zeros that it has left out.
UtcTime DateTimeExtension::FromAnalyticsDateString(const std::string& analyticsDate) {
    constexpr std::string_view wholeSecond = "2024-03-05 07:08:09", allDigits = "2024-03-05 07:08:09.250";
    std::string text = analyticsDate.size() == wholeSecond.size() ? analyticsDate + '.' : analyticsDate;
    text.resize(std::max(text.size(), allDigits.size()), '0');

    int y = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, thousandth = 0;
    std::sscanf(text.c_str(), "%4d-%2d-%2d %2d:%2d:%2d.%3d", &y, &month, &day, &hour, &minute, &second, &thousandth);
    const UtcTime time =
        sys_days(year(y) / month / day) + hours(hour) + minutes(minute) + seconds(second) + milliseconds(thousandth);
    if (WriteAllDigits(time) != text) throw std::invalid_argument("not a date: " + analyticsDate);
    return time;
}

constexpr std::int64_t ticksOfEpoch = 621'355'968'000'000'000, ticksInMicrosecond = 10;

std::string DateTimeExtension::ToTicks(UtcTime dateTime) {
    return std::to_string(ticksOfEpoch + dateTime.time_since_epoch().count() * ticksInMicrosecond);
}

// Reads a date that ToTicks() has written. An empty or invalid text results in the year 1, so the date is always in the past.
UtcTime DateTimeExtension::FromTicks(const std::string& ticks) {
    std::int64_t count = 0;
    const char* end = ticks.data() + ticks.size();
    const auto result = std::from_chars(ticks.data(), end, count);
    if (result.ec != std::errc() || result.ptr != end) count = 0;
    return UtcTime(TimeSpan((count - ticksOfEpoch) / ticksInMicrosecond));
}

}  // namespace Corvex::Extension
