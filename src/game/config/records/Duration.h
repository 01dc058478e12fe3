#pragma once

#include <chrono>
#include <string>

#include "game/foundation/extensions/DateTimeExtension.h"

namespace Corvex {

// "00:30:00" is half an hour, "1.02:00:00" a day and two hours.
struct Duration {
    std::string time;

    bool IsReadable() const;
    Extension::TimeSpan GetTimeSpan() const;   // none for what can't be read
    void AddDuration(const Duration& other);
};

}  // namespace Corvex
