#pragma once

#include <chrono>
#include <string>

#include "game/foundation/extensions/DateTimeExtension.h"

namespace Corvex {

// A duration, written as text: "00:30:00" is half an hour, "1.02:00:00" is a day and two hours.
struct Duration {
    std::string time;

    bool IsReadable() const;
    Extension::TimeSpan GetTimeSpan() const;   // 0 if the text is invalid
    void AddDuration(const Duration& other);
};

}  // namespace Corvex
