#pragma once

#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"

namespace Corvex::Extension {

// A clock that was ever set shows no less: a phone whose battery was empty begins in 1970.
inline constexpr UtcTime earliestNow = std::chrono::sys_days(std::chrono::year(2015) / 1 / 1);

// What the device's clock shows.
inline LocalTime GetLocalNow() {
    const UtcTime now = Engine::Clock::GetUtc();
    return DateTimeExtension::AsSameLocal(now + Engine::Clock::GetLocalOffset(now));
}

// That hour of tomorrow's local date, also if the clocks change until then.
inline UtcTime GetTomorrowAt(std::chrono::milliseconds hour) {
    const auto tomorrow = std::chrono::floor<std::chrono::days>(GetLocalNow()) + std::chrono::days(1);
    return Int64Extension::ToDateTime(DateTimeExtension::ToUnixMS(tomorrow + hour), true);
}

}  // namespace Corvex::Extension
