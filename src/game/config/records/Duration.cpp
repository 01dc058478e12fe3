#include "game/config/records/Duration.h"

#include <cstdint>
#include <cstdio>
#include <optional>

#include <fmt/format.h>

namespace Corvex {

using Extension::TimeSpan;
using std::chrono::days, std::chrono::hours, std::chrono::minutes, std::chrono::seconds, std::chrono::microseconds;

namespace {

// Reads the first part of a duration: "1.02:30" (days, hours and minutes) or "02:30". If the duration is only a number, such as
// "1", reads it as days. Moves `rest` to the first character that wasn't read. Returns an empty value if the text isn't a duration.
std::optional<TimeSpan> ReadDaysToMinutes(const char*& rest) {
    int d = 0, h = 0, m = 0, length = 0;   // `length` is the number of characters that were read
    if (std::sscanf(rest, "%9d.%2d:%2d%n", &d, &h, &m, &length) == 3) {
        rest += length;
        return days(d) + hours(h) + minutes(m);
    }
    if (std::sscanf(rest, "%2d:%2d%n", &h, &m, &length) == 2) {
        rest += length;
        return hours(h) + minutes(m);
    }
    const bool hasOnlyDays = std::sscanf(rest, "%9d%n", &d, &length) == 1 && rest[length] == '\0';
    if (!hasOnlyDays) return std::nullopt;
    rest += length;
    return days(d);
}

// Reads seconds such as ":05", and moves `rest` to the first character that wasn't read.
seconds ReadSeconds(const char*& rest) {
    int s = 0, length = 0;
    if (std::sscanf(rest, ":%2d%n", &s, &length) == 1) rest += length;
    return seconds(s);
}

// Reads the digits after the decimal point. Ignores the seventh digit, because the result is in microseconds.
microseconds ReadFraction(const char* digits) {
    std::int64_t fraction = 0;
    for (int i = 0; i < 6; ++i) fraction = fraction * 10 + (*digits >= '0' && *digits <= '9' ? *digits++ - '0' : 0);
    return microseconds(fraction);
}

// Reads a duration from a text such as "30" (days), "00:30" (half an hour), "00:30:00", "1.02:00:00" (a day and two hours) or
// "-00:00:10.5" (seconds). Returns an empty value if the text isn't a duration.
std::optional<TimeSpan> Parse(const char* text) {
    const bool isNegative = *text == '-';
    const char* rest = isNegative ? text + 1 : text;   // the next two functions move this to the first character after their part
    std::optional<TimeSpan> duration = ReadDaysToMinutes(rest);
    if (!duration) return std::nullopt;
    if (*rest == ':') *duration += ReadSeconds(rest);
    if (*rest == '.') *duration += ReadFraction(rest + 1);
    return isNegative ? -*duration : *duration;
}

}  // namespace

bool Duration::IsReadable() const { return time.empty() || Parse(time.c_str()); }

TimeSpan Duration::GetTimeSpan() const { return Parse(time.c_str()).value_or(TimeSpan()); }

// Adds another duration, and writes the sum as text again, such as "1.02:00:00.5000000" (a day, two hours and half a second).
void Duration::AddDuration(const Duration& other) {
    const TimeSpan sum = GetTimeSpan() + other.GetTimeSpan();
    const TimeSpan length = std::chrono::abs(sum);
    const std::chrono::hh_mm_ss timeOfDay(length % days(1));
    const auto wholeDays = length / days(1);

    time = sum < TimeSpan() ? "-" : "";
    if (wholeDays) time += fmt::format("{}.", wholeDays);
    time += fmt::format("{:02}:{:02}:{:02}", timeOfDay.hours().count(), timeOfDay.minutes().count(), timeOfDay.seconds().count());
    const auto microseconds = timeOfDay.subseconds().count();
    if (microseconds) time += fmt::format(".{:06}0", microseconds);   // the format has seven digits
}

}  // namespace Corvex
