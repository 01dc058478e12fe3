#pragma once

#include <cstdint>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A computer-controlled boat that races against the player.
class BotSetting : public Setting<> {
public:
    BotSetting() { AddSyncedSettings(botType, startTime, minutesPerWin, botName, profileId); }

    // In a race, each boat moves forward whenever its owner wins a level. This boat has no real owner. So it seems to win a level
    // each `MinutesPerWin` minutes, and CountWins() calculates how many that are by now.
    PROPERTY(int, BotType, botType)                // a MiniTournament::BotType: easy, medium or hard to beat
    PROPERTY(std::int64_t, StartTime, startTime)   // start of the race, in Unix milliseconds
    PROPERTY(int, MinutesPerWin, minutesPerWin)
    PROPERTY(std::string, BotName, botName)
    PROPERTY(int, ProfileId, profileId)            // determines the picture of the invented owner

    int CountWins() const { return CountWins(GetStartTime(), GetMinutesPerWin()); }   // also counts on after the boat has finished
    static int CountWins(std::int64_t startTime, int minutesPerWin);

private:
    Setting<int> botType{"botType", 0};
    Setting<std::int64_t> startTime{"stageStartTime", 0};
    Setting<int> minutesPerWin{"tickRandomValue", 0};
    Setting<std::string> botName{"name", ""};
    Setting<int> profileId{"profileId", -1};
};

}  // namespace Corvex
