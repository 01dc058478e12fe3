#include "game/foundation/settings/SettingTimestamp.h"

namespace Corvex {

using Engine::Clock;

double SettingTimestamp::GetSecondsSince() const {
    return std::chrono::duration<double>(Clock::GetUtc() - GetDate()).count();
}

void SettingTimestamp::SetSecondsLeft(double seconds) {
    SetDate(Clock::GetUtc() + std::chrono::microseconds(std::llround(seconds * 1e6)));
}

}  // namespace Corvex
