#include "game/foundation/extensions/TimeHelper.h"

#include "game/foundation/extensions/Translation.h"

namespace Corvex {

using TimeUnits = TimeHelper::TimeUnits;

namespace {

struct Unit {
    TimeUnits unit;
    int seconds;
    int perNext;   // how many of this unit make up the next larger unit
    const char *many, *one, *manyShort, *oneShort;
};
constexpr Unit units[] = {
    {TimeUnits::Days, 86400, 1 << 30, "time_days", "time_day", "time_days_abb", "time_day_abb"},
    {TimeUnits::Hours, 3600, 24, "time_hours", "time_hour", "time_hours_abb", "time_hour_abb"},
    {TimeUnits::Minutes, 60, 60, "time_minutes", "time_minute", "time_minutes_abb", "time_minute_app"},
    {TimeUnits::Seconds, 1, 60, "time_seconds", "time_second", "time_seconds_abb", "time_second_abb"},
};

// Returns the number of this unit in a time span. For 1 day and 6 hours, these are 1 day, 6 hours, 0 minutes and 0 seconds.
int GetPart(double totalSeconds, const Unit& unit) { return static_cast<int>(totalSeconds / unit.seconds) % unit.perNext; }

// Returns the largest unit that isn't 0. Returns seconds if less than a second is left.
const Unit& FindLargestUnit(double totalSeconds) {
    for (const Unit& unit : units) {
        if (GetPart(totalSeconds, unit) > 0) return unit;
    }
    return *std::rbegin(units);
}

}  // namespace

float TimeHelper::baseScale = 1;

void TimeHelper::SetBaseScale(float scale) {
    baseScale = scale;
    Engine::Clock::SetScale(scale);
}

// Writes the time that is left in a countdown as a single number, such as "5h" or "5 hours". Returns an empty text if no time is
// left.
//
// Uses the largest unit that isn't 0, unless `showInUnit` names another. `addOne` also counts the hour or day that has just begun,
// so 4 hours and 20 minutes are "5h". If `showInUnit` is hours or minutes, `addOne` is ignored.
std::string TimeHelper::GenerateTimeString(const std::string& preLabel, Extension::TimeSpan timeSpan,
                                           const std::string& postLabel, bool useFullWords, bool addOne,
                                           TimeUnits showInUnit) {
    const double totalSeconds = std::chrono::duration<double>(timeSpan).count();
    if (totalSeconds <= 0) return {};

    const bool isUnitGiven = showInUnit != TimeUnits::None;
    const Unit& unit = isUnitGiven ? *std::ranges::find(units, showInUnit, &Unit::unit) : FindLargestUnit(totalSeconds);
    // If the caller asks for hours or minutes, they contain the larger units, too: 1 day and 6 hours are "30 hours".
    const bool containsLargerUnits = showInUnit == TimeUnits::Hours || showInUnit == TimeUnits::Minutes;
    const double count = containsLargerUnits ? totalSeconds / unit.seconds : GetPart(totalSeconds, unit) + (addOne ? 1 : 0);

    const char* word = count == 1 ? unit.one : unit.many;
    const char* abbreviation = count == 1 ? unit.oneShort : unit.manyShort;
    return fmt::format("{}{}{}{}", preLabel, static_cast<int>(count), Translate(useFullWords ? word : abbreviation), postLabel);
}

}  // namespace Corvex
