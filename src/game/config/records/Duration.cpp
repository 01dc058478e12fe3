#include "game/config/records/Duration.h"

#include <cstdint>
#include <cstdio>
#include <optional>

#include <fmt/format.h>

namespace Corvex {

using Extension::TimeSpan;
using std::chrono::days, std::chrono::hours, std::chrono::minutes, std::chrono::seconds, std::chrono::microseconds;

namespace {

// Reads a text that begins with "1.02:30" (days, hours and minutes) or "02:30", or that is only "1" (days). Moves `text` behind it.
std::optional<TimeSpan> ReadDaysToMinutes(const char*& text) {
    int d = 0, h = 0, m = 0, length = 0;   // `length` is the number of characters that were read
    if (std::sscanf(text, "%9d.%2d:%2d%n", &d, &h, &m, &length) == 3) {
        text += length;
        return days(d) + hours(h) + minutes(m);
    }
    if (std::sscanf(text, "%2d:%2d%n", &h, &m, &length) == 2) {
        text += length;
        return hours(h) + minutes(m);
    }
    const bool hasOnlyDays = std::sscanf(text, "%9d%n", &d, &length) == 1 && text[length] == '\0';
    if (!hasOnlyDays) return std::nullopt;
    text += length;
    return days(d);
}

// Reads seconds such as ":05", and moves `text` behind them.
seconds ReadSeconds(const char*& text) {
    int s = 0, length = 0;
    if (std::sscanf(text, ":%2d%n", &s, &length) == 1) text += length;
    return seconds(s);
}

// Reads the digits after the decimal point. Ignores the seventh digit, because the result is in microseconds.
microseconds ReadFraction(const char* digits) {
    std::int64_t fraction = 0;
    for (int i = 0; i < 6; ++i) fraction = fraction * 10 + (*digits >= '0' && *digits <= '9' ? *digits++ - '0' : 0);
    return microseconds(fraction);
}

// Reads a duration such as "30" (days), "00:30", "00:30:00", "1.02:00:00" (a day and two hours) or "-00:00:10.5".
std::optional<TimeSpan> Parse(const char* text) {
    const bool isNegative = *text == '-';
    if (isNegative) ++text;
    std::optional<TimeSpan> span = ReadDaysToMinutes(text);
    if (!span) return std::nullopt;
    if (*text == ':') *span += ReadSeconds(text);
    if (*text == '.') *span += ReadFraction(text + 1);
    return isNegative ? -*span : *span;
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
