#include "game/tournaments/mini/Bot.h"

#include <algorithm>

#include "engine/core/Random.h"

namespace Corvex {

// Restores a boat of the current race from the player's saved data.
Bot::Bot(const BotSetting& saved)
    : botType(static_cast<BotType>(saved.GetBotType())),
      startTimestamp(saved.GetStartTime()),
      minutesPerWin(saved.GetMinutesPerWin()),
      profileName(saved.GetBotName()),
      profileId(saved.GetProfileId()) {}

int Bot::DrawPace(const MiniTournament::BotConfig& config, bool letsPlayerWin) {
    const auto [a, b] =
        letsPlayerWin ? std::pair(config.winMinTick, config.winMaxTick) : std::pair(config.loseMinTick, config.loseMaxTick);
    return Engine::Random::Range(std::min(a, b), std::max(a, b) + 1);
}

}  // namespace Corvex
