#pragma once

#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"

namespace Corvex::Extension {

// A clock that was ever set shows no less: a phone whose battery was empty begins in 1970.
inline constexpr UtcTime earliestNow = std::chrono::sys_days(std::chrono::year(2015) / 1 / 1);

inline LocalTime ToLocal(UtcTime at) { return DateTimeExtension::AsSameLocal(at + Engine::Clock::GetLocalOffset(at)); }

// What the device's clock shows.
inline LocalTime GetLocalNow() { return ToLocal(Engine::Clock::GetUtc()); }

// That hour of tomorrow's local date, also if the clocks change until then.
inline UtcTime GetTomorrowAt(std::chrono::milliseconds hour) {
    const auto tomorrow = std::chrono::floor<std::chrono::days>(GetLocalNow()) + std::chrono::days(1);
    return Int64Extension::ToDateTime(DateTimeExtension::ToUnixMS(tomorrow + hour), true);
}

}  // namespace Corvex::Extension
