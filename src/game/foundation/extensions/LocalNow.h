#pragma once

#include "game/foundation/extensions/DateTimeExtension.h"

namespace Corvex::Extension {

// What the device's clock shows.
inline LocalTime GetLocalNow() {
    const UtcTime now = Engine::Clock::GetUtc();
    return DateTimeExtension::AsSameLocal(now + Engine::Clock::GetLocalOffset(now));
}

}  // namespace Corvex::Extension
