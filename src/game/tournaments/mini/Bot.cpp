#include "game/tournaments/mini/Bot.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"

namespace Corvex {

Bot::Bot(const BotSetting& saved)
    : botType(static_cast<BotType>(saved.GetBotType())),
      startTimestamp(saved.GetStartTime()),
      tickRandomValue(saved.GetTickValue()),
      profileName(saved.GetBotName()),
      profileId(saved.GetProfileId()) {}

int Bot::CountWins(std::int64_t startTimestamp, int minutesPerWin) {
    constexpr std::int64_t minute = 60'000;
    const std::int64_t elapsed = std::max<std::int64_t>(Engine::Clock::GetUnixMilliseconds() - startTimestamp, 0);
    return minutesPerWin > 0 ? static_cast<int>(elapsed / minute / minutesPerWin) : 0;
}

int Bot::DrawPace(const MiniTournament::BotConfig& config, bool favourWin) {
    const auto [a, b] = favourWin ? std::pair(config.winMinTick, config.winMaxTick) : std::pair(config.loseMinTick, config.loseMaxTick);
    return Engine::Random::Range(std::min(a, b), std::max(a, b) + 1);
}

}  // namespace Corvex
