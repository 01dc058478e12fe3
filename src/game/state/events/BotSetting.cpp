#include "game/state/events/BotSetting.h"

#include <algorithm>

#include "engine/core/Clock.h"

namespace Corvex {

int BotSetting::CountWins(std::int64_t startTime, int minutesPerWin) {
    constexpr std::int64_t minute = 60'000;
    const std::int64_t elapsed = std::max<std::int64_t>(Engine::Clock::GetUnixMilliseconds() - startTime, 0);
    return minutesPerWin > 0 ? static_cast<int>(elapsed / minute / minutesPerWin) : 0;
}

}  // namespace Corvex
