#pragma once

#include <string>

#include "game/foundation/extensions/DateTimeExtension.h"

namespace Corvex {

// Formats countdowns as a single number with its unit, such as "5h". Also holds the base time scale, which is the speed
// of the game when nothing pauses or accelerates it.
class TimeHelper {
public:
    enum class TimeUnits { None, Days, Hours, Minutes, Seconds };

    // Uses the largest unit that isn't 0, unless `showInUnit` is set. Returns an empty text if no time is left. `addOne`
    // adds 1 to the number, so that 4 hours and 20 minutes become "5h".
    static std::string GenerateTimeString(const std::string& preLabel, Extension::TimeSpan timeSpan,
                                          const std::string& postLabel, bool useFullWords, bool addOne,
                                          TimeUnits showInUnit = TimeUnits::None);

    static float GetBaseScale() { return baseScale; }
    static void SetBaseScale(float scale);

private:
    static float baseScale;
};

}  // namespace Corvex
