#pragma once

#include <cstdint>
#include <string>

#include "game/config/liveops/CorvexEvent.h"
#include "game/state/events/BotSetting.h"

namespace Corvex {

// A boat that races against the player: it wins a level every so many minutes.
struct Bot {
    using BotType = MiniTournament::BotType;

    explicit Bot(const BotSetting& saved);

    int GetCurrentBotWinStreak() const { return BotSetting::CountWins(startTimestamp, tickRandomValue); }
    static int DrawPace(const MiniTournament::BotConfig& config, bool favourWin);   // in minutes; for the player to win or not

    BotType botType;
    std::int64_t startTimestamp;   // of the race
    int tickRandomValue;
    std::string profileName;
    int profileId;
};

}  // namespace Corvex
