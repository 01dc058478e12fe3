#pragma once

#include <algorithm>
#include <cstdint>

#include "game/backend/BackendTroubles.h"
#include "game/foundation/extensions/LocalNow.h"

namespace Services {

// The date according to the backend. The built-in backend runs on the player's device, so it uses the device's clock, even
// if the game knows that this clock is wrong.
inline Engine::UtcTime GetServerDate() {
    const std::chrono::duration<double> clockAhead(Corvex::BackendTroubles::Get().clockAhead);
    return Engine::Clock::GetPhoneUtc() - std::chrono::round<Engine::UtcTime::duration>(clockAhead);
}

// The date according to the backend in Unix milliseconds, but never earlier than `earliestNow`. Devices whose clock isn't
// set start in 1970.
inline std::int64_t GetServerTime() {
    using namespace Corvex::Extension;
    return DateTimeExtension::ToUnixMS(std::max(GetServerDate(), earliestNow));
}

}  // namespace Services
