#include "sdk/common/platform/TimeFunctions.h"

#include <cmath>

#include "engine/core/Clock.h"

namespace Vantor::CommonSdk {

const std::shared_ptr<const ITimeFunctions>& TimeFunctions::GetInstance() {
    static const auto& instance = *new std::shared_ptr<const ITimeFunctions>(std::make_shared<TimeFunctions>());
    return instance;
}

std::int64_t TimeFunctions::GetCurrentTimeMillis() const { return Engine::Clock::GetUnixMilliseconds(); }

std::int64_t GetRunningTimeMillis() { return std::llround(Engine::Clock::GetRealtime() * 1000); }

std::optional<int> TimeFunctions::GetTimeZoneOffsetSeconds() const {
    if (!getTimezoneOffset) return std::nullopt;
    return static_cast<int>(std::chrono::duration_cast<std::chrono::seconds>(getTimezoneOffset()).count());
}

}  // namespace Vantor::CommonSdk
