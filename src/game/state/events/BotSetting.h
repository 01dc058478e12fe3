#pragma once

#include <cstdint>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A computer-controlled boat that races against the player.
class BotSetting : public Setting<> {
public:
    BotSetting() { AddSyncedSettings(botType, startTime, minutesPerWin, botName, profileId); }

    PROPERTY(int, BotType, botType)                // a MiniTournament::BotType: easy, medium or hard to beat
    PROPERTY(std::int64_t, StartTime, startTime)   // start of the race, in Unix milliseconds
    PROPERTY(int, MinutesPerWin, minutesPerWin)    // how long the boat needs for each level; each won level moves it ahead
    PROPERTY(std::string, BotName, botName)
    PROPERTY(int, ProfileId, profileId)            // determines the boat's picture

    int CountWins() const { return CountWins(GetStartTime(), GetMinutesPerWin()); }   // won levels; keeps counting after the finish
    static int CountWins(std::int64_t startTime, int minutesPerWin);

private:
    Setting<int> botType{"botType", 0};
    Setting<std::int64_t> startTime{"stageStartTime", 0};
    Setting<int> minutesPerWin{"tickRandomValue", 0};
    Setting<std::string> botName{"name", ""};
    Setting<int> profileId{"profileId", -1};
};

}  // namespace Corvex
