#include "game/debug/TypedDays.h"

#include "engine/core/Log.h"
#include "game/debug/ReadNumber.h"
#include "game/foundation/extensions/Int64Extension.h"

namespace Corvex {

using namespace std::chrono;

namespace {

using Day = sys_time<milliseconds>;

std::optional<Day> ToDay(year_month_day date) {
    if (date.ok()) return sys_days(date);
    Engine::Log::Warning("The date doesn't exist");
    return {};
}

// Reads a date that a tester has typed: "24-12-2019", or a Unix time in milliseconds. "24-12" and "24" are the last such day.
// Returns an empty result for anything else.
std::optional<Day> ReadDay(std::string_view typed, year_month_day today) {
    std::vector<std::int64_t> parts;   // day, month, year; or only the Unix time
    for (const std::string_view part : Engine::Split(typed, '-')) {
        const auto number = ReadNumber<std::int64_t>(part);
        if (!number || *number < 0) return {};
        parts.push_back(*number);
    }
    const bool isUnixTime = parts.size() == 1 && parts[0] > 31;
    if (isUnixTime) {
        return Extension::Int64Extension::IsValidEpochMs(parts[0]) ? std::optional(Day(milliseconds(parts[0]))) : std::nullopt;
    }

    const auto getPart = [&](int index) {
        constexpr std::int64_t invalid = 255;   // `day` and `month` only hold a byte, so a larger number could become valid
        return static_cast<unsigned>(std::min(parts[index], invalid));
    };
    const day typedDay(getPart(0));
    if (parts.size() == 1) {
        const year_month thisMonth = today.year() / today.month();
        return ToDay((typedDay <= today.day() ? thisMonth : thisMonth - months(1)) / typedDay);
    }
    const month typedMonth(getPart(1));
    if (parts.size() == 2) {
        const year_month_day dateThisYear = today.year() / typedMonth / typedDay;
        return ToDay(dateThisYear <= today ? dateThisYear : dateThisYear - years(1));
    }
    const bool hasFullYear = parts.size() == 3 && parts[2] >= 1000 && parts[2] <= 9999;   // "24-12-19" may be any century
    if (!hasFullYear) return {};
    return ToDay(year(static_cast<int>(parts[2])) / typedMonth / typedDay);
}

}  // namespace

// Reads how many levels the player has won on a day. Testers can also leave the day empty, and type a list such as "3, 0, 5", which
// continues the saved numbers into the past. Then the first number is for the day before `oldestSavedDay`, the second one for the
// day before that, and so on.
WonLevels ReadWonLevels(std::string_view day, std::string_view counts, sys_days today, std::optional<sys_days> oldestSavedDay) {
    WonLevels won;
    const bool isSingleDay = !Engine::Trim(day).empty();
    if (isSingleDay) {
        const auto count = ReadAmount(counts);
        const auto typedDay = count ? ReadDay(Engine::Trim(day), today) : std::nullopt;
        if (typedDay) won[*typedDay] = *count;
        return won;
    }
    sys_days currentDay = oldestSavedDay.value_or(today);
    for (const std::string_view typedCount : SplitTyped(counts)) {
        currentDay -= days(1);
        if (const auto count = ReadAmount(typedCount)) won[currentDay] = *count;
    }
    return won;
}

}  // namespace Corvex
