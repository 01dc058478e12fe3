#include "game/debug/TypedDays.h"

#include "engine/core/Log.h"
#include "game/debug/ReadNumber.h"
#include "game/foundation/extensions/Int64Extension.h"

namespace Corvex {

using namespace std::chrono;

namespace {

using Day = sys_time<milliseconds>;

// Returns an empty result if the date doesn't exist, for example 31 November.
std::optional<Day> ToDay(year_month_day date) {
    if (date.ok()) return sys_days(date);
    Engine::Log::Warning("The date doesn't exist");
    return {};
}

std::optional<Day> ToDay(std::int64_t unixMilliseconds) {
    if (!Extension::Int64Extension::IsValidEpochMs(unixMilliseconds)) return {};
    return Day(milliseconds(unixMilliseconds));
}

// Returns the numbers in a date such as "24-12-2019". If any part of the text isn't a number, the list is empty.
std::vector<std::int64_t> SplitDate(std::string_view typed) {
    std::vector<std::int64_t> numbers;
    for (const std::string_view part : Engine::Split(typed, '-')) {
        const auto number = ReadNumber<std::int64_t>(part);
        if (!number || *number < 0) return {};
        numbers.push_back(*number);
    }
    return numbers;
}

// Reads a date that a tester has typed: "24-12-2019", or a Unix time in milliseconds. Returns an empty result for any other text.
//
// Testers can leave out the year ("24-12"). Then the date is in this year, or in the previous year if it would be in the future. In
// the same way, "24" is a day of this month or of the previous month.
std::optional<Day> ReadDay(std::string_view typed, year_month_day today) {
    const std::vector<std::int64_t> numbers = SplitDate(typed);
    if (numbers.empty()) return {};
    const bool isUnixTime = numbers.size() == 1 && numbers[0] > 31;   // too large for a day of the month
    if (isUnixTime) return ToDay(numbers[0]);

    const day typedDay(static_cast<unsigned>(numbers[0]));
    if (numbers.size() == 1) {
        const year_month thisMonth = today.year() / today.month();
        const bool isInFuture = typedDay > today.day();
        return ToDay((isInFuture ? thisMonth - months(1) : thisMonth) / typedDay);
    }

    const month typedMonth(static_cast<unsigned>(numbers[1]));
    if (numbers.size() == 2) {
        const year_month_day dateThisYear = today.year() / typedMonth / typedDay;
        const bool isInFuture = dateThisYear > today;
        return ToDay(isInFuture ? dateThisYear - years(1) : dateThisYear);
    }

    const bool hasFullYear = numbers.size() == 3 && numbers[2] >= 1000 && numbers[2] <= 9999;   // "19" could be 1919 or 2019
    if (!hasFullYear) return {};
    return ToDay(year(static_cast<int>(numbers[2])) / typedMonth / typedDay);
}

}  // namespace

// The game saves how many levels the player has won on each day. Testers can change that in the debug menu, by typing a day and a
// number. They can also type only a list, such as "3, 0, 5", which continues the saved numbers into the past. Then the first number
// is for the day before `oldestSavedDay`, the second one for the day before that, and so on.
//
// `day` and `counts` are the typed texts. Returns only the numbers in them, without the saved ones.
WonLevels ReadWonLevels(std::string_view day, std::string_view counts, sys_days today, std::optional<sys_days> oldestSavedDay) {
    WonLevels won;
    const std::string_view typedDay = Engine::Trim(day);
    if (!typedDay.empty()) {
        const auto count = ReadAmount(counts);
        if (!count) return won;
        if (const auto date = ReadDay(typedDay, today)) won[*date] = *count;
        return won;
    }
    sys_days currentDay = oldestSavedDay.value_or(today);
    for (const std::string_view typedCount : SplitTyped(counts)) {
        currentDay -= days(1);   // also for a text that isn't a number, so that the others keep their days
        if (const auto count = ReadAmount(typedCount)) won[currentDay] = *count;
    }
    return won;
}

}  // namespace Corvex
