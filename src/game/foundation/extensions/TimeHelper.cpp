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

}  // namespace

float TimeHelper::baseScale = 1;

void TimeHelper::SetBaseScale(float scale) {
    baseScale = scale;
    Engine::Clock::SetScale(scale);
}

// Writes the time of a countdown as a single number, such as "5h" or "5 hours". Uses the largest unit that isn't 0, unless
// `showInUnit` names another. `addOne` adds 1 to the number, so that 4 hours and 20 minutes are "5h". Exactly 4 hours are
// "5h", too. Returns an empty text if no time is left.
std::string TimeHelper::GenerateTimeString(const std::string& preLabel, Extension::TimeSpan timeSpan,
                                           const std::string& postLabel, bool useFullWords, bool addOne,
                                           TimeUnits showInUnit) {
    const double totalSeconds = std::chrono::duration<double>(timeSpan).count();
    if (totalSeconds <= 0) return {};

    const auto getPart = [totalSeconds](const Unit& unit) { return static_cast<int>(totalSeconds / unit.seconds) % unit.perNext; };
    const auto isShown = [&](const Unit& unit) {
        return showInUnit == TimeUnits::None ? getPart(unit) > 0 : showInUnit == unit.unit;
    };
    const auto found = std::ranges::find_if(units, isShown);
    const Unit& seconds = *std::rbegin(units);
    const Unit& unit = found != std::end(units) ? *found : seconds;   // less than a second is left, so all units are 0

    double count = 0;
    if (showInUnit == TimeUnits::Hours || showInUnit == TimeUnits::Minutes) {
        // The caller wants the whole time in this unit: 1 day and 6 hours are "30 hours". `addOne` has no effect then. The word
        // depends on the exact number, so 1.5 hours are "1 hours".
        count = totalSeconds / unit.seconds;
    } else {
        count = getPart(unit) + (addOne ? 1 : 0);
    }
    const char* word = count == 1 ? unit.one : unit.many;
    const char* abbreviation = count == 1 ? unit.oneShort : unit.manyShort;
    return fmt::format("{}{}{}{}", preLabel, static_cast<int>(count), Translate(useFullWords ? word : abbreviation), postLabel);
}

}  // namespace Corvex
