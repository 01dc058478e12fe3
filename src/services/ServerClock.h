#pragma once

#include <algorithm>
#include <cstdint>

#include "game/foundation/extensions/LocalNow.h"

namespace Services {

// The backend's own time, in Unix milliseconds. While the phone's clock isn't set it stays where nobody was in a club yet.
inline std::int64_t GetServerTime() {
    using namespace Corvex::Extension;
    return DateTimeExtension::ToUnixMS(std::max(Engine::Clock::GetUtc(), earliestNow));
}

}  // namespace Services
