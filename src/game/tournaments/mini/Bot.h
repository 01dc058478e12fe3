#pragma once

#include <cstdint>
#include <string>

#include "game/config/liveops/CorvexEvent.h"
#include "game/state/events/BotSetting.h"

namespace Corvex {

// A computer-controlled boat that races against the player. It wins a level every minutesPerWin minutes.
struct Bot {
    using BotType = MiniTournament::BotType;

    explicit Bot(const BotSetting& saved);

    int GetCurrentBotWinStreak() const { return BotSetting::CountWins(startTimestamp, minutesPerWin); }
    // Returns a random number of minutes for minutesPerWin. With letsPlayerWin, uses the configured range for slow boats.
    static int DrawPace(const MiniTournament::BotConfig& config, bool letsPlayerWin);

    BotType botType;
    std::int64_t startTimestamp;   // start of the race
    int minutesPerWin;
    std::string profileName;
    int profileId;
};

}  // namespace Corvex
