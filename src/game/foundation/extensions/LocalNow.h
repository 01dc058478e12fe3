#pragma once

#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"

namespace Corvex::Extension {

// If the current date is earlier, the device's clock isn't set. For example, clocks restart in 1970 after the battery was empty.
inline constexpr UtcTime earliestNow = std::chrono::sys_days(std::chrono::year(2015) / 1 / 1);

inline LocalTime ToLocal(UtcTime at) { return DateTimeExtension::AsSameLocal(at + Engine::Clock::GetLocalOffset(at)); }
inline UtcTime ToUtc(LocalTime at) { return Int64Extension::ToDateTime(DateTimeExtension::ToUnixMS(at), /*asLocal=*/true); }

// Returns the current time in the device's time zone.
inline LocalTime GetLocalNow() { return ToLocal(Engine::Clock::GetUtc()); }

// Returns when it is `timeOfDay` tomorrow, in local time. `timeOfDay` is the time since midnight. Takes daylight saving time into
// account.
inline UtcTime GetTomorrowAt(std::chrono::milliseconds timeOfDay) {
    const auto tomorrow = std::chrono::floor<std::chrono::days>(GetLocalNow()) + std::chrono::days(1);
    return ToUtc(tomorrow + timeOfDay);
}

}  // namespace Corvex::Extension
