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

std::optional<Day> ReadDay(std::string_view typed, year_month_day today) {
    std::vector<unsigned> parts;
    for (const std::string_view part : Engine::Split(typed, '-')) {
        const auto number = ReadNumber<std::int64_t>(part);
        if (!number || *number < 0) return {};
        if (parts.empty() && *number > 31 && part.size() == typed.size()) {
            return Extension::Int64Extension::IsValidEpochMs(*number) ? std::optional(Day(milliseconds(*number))) : std::nullopt;
        }
        parts.push_back(static_cast<unsigned>(std::min<std::int64_t>(*number, 9999)));
    }
    const day d(parts[0]);
    if (parts.size() == 1) {
        const year_month now = today.year() / today.month();
        return ToDay((d <= today.day() ? now : now - months(1)) / d);
    }
    if (parts.size() == 3 && parts[2] < 1000) return {};   // "24-12-19" may be any century
    if (parts.size() == 3) return ToDay(year(static_cast<int>(parts[2])) / month(parts[1]) / d);
    if (parts.size() != 2) return {};
    const year_month_day thisYear = today.year() / month(parts[1]) / d;
    return ToDay(thisYear <= today ? thisYear : thisYear - years(1));
}

}  // namespace

WonLevels ReadWonLevels(std::string_view day, std::string_view counts, sys_days today, std::optional<sys_days> oldest) {
    WonLevels won;
    if (!Engine::Trim(day).empty()) {
        const auto count = ReadAmount(counts);
        const auto read = count ? ReadDay(Engine::Trim(day), today) : std::nullopt;
        if (read) won[*read] = *count;
        return won;
    }
    sys_days before = oldest.value_or(today);
    for (const std::string_view piece : SplitTyped(counts)) {
        before -= days(1);
        if (const auto count = ReadAmount(piece)) won[before] = *count;
    }
    return won;
}

}  // namespace Corvex
