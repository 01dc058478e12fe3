#pragma once

#include <algorithm>
#include <cstdint>

#include "game/backend/BackendTroubles.h"
#include "game/foundation/extensions/LocalNow.h"

namespace Services {

// The backend's own time. It runs on the phone, and so goes by that, whatever the game takes for the date.
inline Engine::UtcTime GetServerDate() {
    const std::chrono::duration<double> clockAhead(Corvex::BackendTroubles::Get().clockAhead);
    return Engine::Clock::GetPhoneUtc() - std::chrono::round<Engine::UtcTime::duration>(clockAhead);
}

// In Unix milliseconds. While the phone's clock isn't set it stays where nobody was in a club yet.
inline std::int64_t GetServerTime() {
    using namespace Corvex::Extension;
    return DateTimeExtension::ToUnixMS(std::max(GetServerDate(), earliestNow));
}

}  // namespace Services
