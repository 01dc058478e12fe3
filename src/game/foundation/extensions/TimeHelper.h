#pragma once

#include <string>

#include "game/foundation/extensions/DateTimeExtension.h"

namespace Corvex {

// Countdowns as one number and its unit ("5h"), and the speed at which the game runs when nothing holds it.
class TimeHelper {
public:
    enum class TimeUnits { None, Days, Hours, Minutes, Seconds };

    // In the largest unit that isn't 0, unless one is named. Nothing once the time is over. With addOne, what has begun
    // counts: 4:20 hours are "5h".
    static std::string GenerateTimeString(const std::string& preLabel, Extension::TimeSpan timeSpan,
                                          const std::string& postLabel, bool useFullWords, bool addOne,
                                          TimeUnits showInUnit = TimeUnits::None);

    static float GetBaseScale() { return baseScale; }
    static void SetBaseScale(float scale);

private:
    static float baseScale;
};

}  // namespace Corvex
