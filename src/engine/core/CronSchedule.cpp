#include "engine/core/CronSchedule.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <stdexcept>
#include <vector>

#include <fmt/format.h>

#include "engine/core/Strings.h"

namespace Engine {
namespace {

using namespace std::chrono;

struct Field {   // one of the five fields of a schedule
    int lowest, count;
    std::span<const std::string_view> names = {};
    int highest = lowest + count - 1;
};

constexpr std::string_view monthNames[] = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN",
                                           "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
constexpr std::string_view weekdayNames[] = {"SUN", "MON", "TUE", "WED", "THU", "FRI", "SAT"};

constexpr Field minuteField{0, 60}, hourField{0, 24}, dayField{1, 31};
constexpr Field monthField{1, 12, monthNames}, weekdayField{0, 7, weekdayNames, /*highest=*/7};   // Sunday is 0 or 7

constexpr std::pair<std::string_view, std::string_view> macros[] = {
    {"@YEARLY", "0 0 1 1 *"}, {"@ANNUALLY", "0 0 1 1 *"}, {"@MONTHLY", "0 0 1 * *"}, {"@WEEKLY", "0 0 * * 0"},
    {"@DAILY", "0 0 * * *"},  {"@MIDNIGHT", "0 0 * * *"}, {"@HOURLY", "0 * * * *"},  {"@EVERY_MINUTE", "* * * * *"},
};

// How many days to search for a matching date. Any combination of date and weekday occurs at least once in 40 years.
constexpr days longestWait{366 * 40};

// Throws if the text isn't a number from `lowest` to `highest`.
int ParseNumber(std::string_view text, int lowest, int highest) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || number < lowest || number > highest) {
        throw std::invalid_argument(fmt::format("invalid value \"{}\" in a schedule", text));
    }
    return number;
}

// Parses a number, or a name such as "JAN" or "MON".
int ParseValue(std::string_view text, const Field& field) {
    const auto named = std::ranges::find(field.names, text);
    if (named != field.names.end()) return field.lowest + static_cast<int>(named - field.names.begin());
    return ParseNumber(text, field.lowest, field.highest);
}

// Parses a part of a schedule. The result has one bit for each matching number.
//
// - "5" is a single number, and "1-5" a range. Ranges can go beyond the end, for example "FRI-MON".
// - "*" and "?" are all numbers.
// - "1-30/10" is every tenth number of a range: 1, 11 and 21. "*/10" begins at the lowest number, and "5/10" at 5.
std::uint64_t ParseItem(std::string_view item, const Field& field) {
    const auto slash = item.find('/');
    const int step = slash == std::string_view::npos ? 1 : ParseNumber(item.substr(slash + 1), 1, field.count);
    const std::string_view range = item.substr(0, slash);
    const auto dash = range.find('-');

    int first = field.lowest, last = field.lowest + field.count - 1;
    if (range != "*" && range != "?") {
        first = ParseValue(range.substr(0, dash), field);
        if (dash != std::string_view::npos) last = ParseValue(range.substr(dash + 1), field);
        else if (slash == std::string_view::npos) last = first;
        if (last < first) last += field.count;   // for example, "FRI-MON" is 5 to 8, because Friday is 5 and Monday 1
    }
    std::uint64_t bits = 0;
    for (int i = first; i <= last; i += step) {
        const int number = field.lowest + (i - field.lowest) % field.count;   // turns 8 into 1 again
        bits |= 1ull << number;
    }
    return bits;
}

std::uint64_t ParseField(std::string_view text, const Field& field) {
    std::uint64_t bits = 0;
    for (const auto item : Split(text, ',')) bits |= ParseItem(item, field);
    return bits;
}

bool Has(std::uint64_t bits, unsigned number) { return bits >> number & 1; }

}  // namespace

// Parses a schedule such as "0 10 * * MON-FRI" or "@daily". The fields are minute, hour, day, month and weekday.
CronSchedule::CronSchedule(std::string_view schedule) : text(schedule) {
    std::string upper;
    for (const unsigned char c : schedule) upper += c == '\t' ? ' ' : static_cast<char>(std::toupper(c));
    auto fields = Split(upper, ' ');
    std::erase(fields, "");
    if (fields.size() == 1) {
        const auto macro = std::ranges::find(macros, fields[0], &std::pair<std::string_view, std::string_view>::first);
        if (macro != std::end(macros)) fields = Split(macro->second, ' ');
    }
    if (fields.size() != 5) throw std::invalid_argument(fmt::format("a schedule must have five fields: \"{}\"", schedule));

    // Days and weekdays can also be counted from the end of the month, for example. So they have their own functions.
    minutes = ParseField(fields[0], minuteField);
    hours = ParseField(fields[1], hourField);
    for (const auto item : Split(fields[2], ',')) AddDay(item);
    months = ParseField(fields[3], monthField);
    for (const auto item : Split(fields[4], ',')) AddWeekday(item);
}

// A schedule repeats an event, for example on certain days of the month. Adds such days. They are written as "1-7", "L" (the last
// day of the month), or "L-2" (two days before the last one).
void CronSchedule::AddDay(std::string_view item) {
    // `days` has a bit for each day of the month, and `daysFromLast` one for each distance from the last day.
    if (item == "L") {
        daysFromLast |= 1ull << 0;
    } else if (item.starts_with("L-")) {
        const int distance = ParseNumber(item.substr(2), 0, 30);
        daysFromLast |= 1ull << distance;
    } else {
        days |= ParseItem(item, dayField);
    }
}

// Adds weekdays, for example "MON-FRI". "FRI#2" is the second Friday of the month, and "FRIL" the last one.
void CronSchedule::AddWeekday(std::string_view item) {
    const auto hash = item.find('#');
    if (hash != std::string_view::npos) {
        numberedWeekdays[ParseNumber(item.substr(hash + 1), 1, 5) - 1] |= ParseItem(item.substr(0, hash), weekdayField);
    } else if (item.size() > 1 && item.ends_with('L')) {
        lastWeekdays |= ParseItem(item.substr(0, item.size() - 1), weekdayField);
    } else {
        weekdays |= ParseItem(item, weekdayField);
    }
}

// A schedule repeats an event, for example on each Friday in June. Returns whether the event takes place on this date. The month,
// the day and the weekday must all match. (In other programs with such schedules, the day or the weekday is enough.)
bool CronSchedule::Includes(year_month_day date) const {
    if (!Has(months, unsigned(date.month()))) return false;

    const unsigned day = unsigned(date.day());
    const unsigned lastDay = unsigned((date.year() / date.month() / std::chrono::last).day());   // of the month
    const bool isDay = Has(days, day) || Has(daysFromLast, lastDay - day);
    if (!isDay) return false;

    const unsigned weekday = std::chrono::weekday(sys_days(date)).c_encoding();
    if (Has(weekdays, weekday)) return true;
    const unsigned week = (day - 1) / 7;   // the first Friday of the month is in week 0, and the second one in week 1
    if (Has(numberedWeekdays[week], weekday)) return true;
    const bool isLastOfItsWeekday = day + 7 > lastDay;   // for example the last Friday of the month
    return isLastOfItsWeekday && Has(lastWeekdays, weekday);
}

// Returns the first scheduled time after `after`, or nothing if there is none within 40 years.
std::optional<UtcTime> CronSchedule::GetNext(UtcTime after) const {
    const auto first = floor<std::chrono::minutes>(after) + std::chrono::minutes(1);
    const auto today = floor<std::chrono::days>(first);
    for (auto day = today; day < today + longestWait; day += std::chrono::days(1)) {
        if (!Includes(day)) continue;
        for (auto time = std::max<sys_time<std::chrono::minutes>>(first, day); time < day + std::chrono::days(1);) {
            const auto sinceMidnight = (time - day).count();
            if (!Has(hours, sinceMidnight / 60)) {
                time += std::chrono::minutes(60 - sinceMidnight % 60);   // to the beginning of the next hour
            } else if (!Has(minutes, sinceMidnight % 60)) {
                time += std::chrono::minutes(1);
            } else {
                return time;
            }
        }
    }
    return {};
}

// A schedule repeats an event, for example on each Friday at ten o'clock. Returns the last time of the event before `before`, or
// nothing if there is none within 40 years.
std::optional<UtcTime> CronSchedule::GetPrevious(UtcTime before) const {
    const auto latest = ceil<std::chrono::minutes>(before) - std::chrono::minutes(1);   // events begin at whole minutes
    const auto lastDay = floor<std::chrono::days>(latest);
    for (auto day = lastDay; day > lastDay - longestWait; day -= std::chrono::days(1)) {
        if (!Includes(day)) continue;
        const sys_time<std::chrono::minutes> lastMinuteOfDay = day + std::chrono::days(1) - std::chrono::minutes(1);
        if (const auto time = GetLastTimeOfDay(day, std::min(latest, lastMinuteOfDay))) return time;
    }
    return {};
}

// Returns the last time of the event on this day, but not after `latest`. Returns nothing if there is none.
std::optional<UtcTime> CronSchedule::GetLastTimeOfDay(sys_days day, sys_time<std::chrono::minutes> latest) const {
    auto time = latest;
    while (time >= day) {
        const auto minuteOfDay = (time - day).count();
        const auto hour = minuteOfDay / 60, minute = minuteOfDay % 60;
        if (!Has(hours, hour)) {
            time -= std::chrono::minutes(minute + 1);   // to the last minute of the previous hour
        } else if (!Has(minutes, minute)) {
            time -= std::chrono::minutes(1);
        } else {
            return time;
        }
    }
    return {};
}

}  // namespace Engine
