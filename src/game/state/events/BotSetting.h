#pragma once

#include <cstdint>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A computer-controlled boat that races against the player.
class BotSetting : public Setting<> {
public:
    BotSetting() { AddSyncedSettings(botType, startTime, tickValue, botName, profileId); }

    PROPERTY(int, BotType, botType)                // a MiniTournament::BotType: easy, medium or hard to beat
    PROPERTY(std::int64_t, StartTime, startTime)   // start of the race, in Unix milliseconds
    PROPERTY(int, TickValue, tickValue)            // minutes that the boat needs for a win
    PROPERTY(std::string, BotName, botName)
    PROPERTY(int, ProfileId, profileId)            // determines the boat's picture

    int CountWins() const { return CountWins(GetStartTime(), GetTickValue()); }   // wins until now; keeps counting after the finish
    static int CountWins(std::int64_t startTime, int minutesPerWin);

private:
    Setting<int> botType{"botType", 0};
    Setting<std::int64_t> startTime{"stageStartTime", 0};
    Setting<int> tickValue{"tickRandomValue", 0};
    Setting<std::string> botName{"name", ""};
    Setting<int> profileId{"profileId", -1};
};

}  // namespace Corvex
