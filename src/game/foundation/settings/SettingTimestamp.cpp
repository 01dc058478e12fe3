#include "game/foundation/settings/SettingTimestamp.h"

namespace Corvex {

using Engine::Clock;

double SettingTimestamp::GetSecondsLeft() const {
    return std::chrono::duration<double>(GetDate() - Clock::GetUtc()).count();
}

void SettingTimestamp::SetSecondsLeft(double seconds) {
    SetDate(Clock::GetUtc() + std::chrono::microseconds(std::llround(seconds * 1e6)));
}

}  // namespace Corvex
