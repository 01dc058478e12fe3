#include "game/tournaments/mini/Bot.h"

#include <algorithm>

#include "engine/core/Random.h"

namespace Corvex {

// In the regatta, the player races against bots: boats that the computer controls. They are saved with the race, so that it can go
// on after a restart of the game. A bot pretends to win a level every `minutesPerWin` minutes, and each win moves its boat forward.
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
