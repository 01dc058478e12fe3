#pragma once

#include <string>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// One of the daily tasks. A task that was never set counts as claimed and has no type.
class DailyChallengeSetting : public IndexedSetting {
public:
    DailyChallengeSetting() { AddSyncedSettings(goalAmount, collected, depleted, claimed, challengeType); }

    PROPERTY(int, GoalAmount, goalAmount)
    PROPERTY(int, Collected, collected)
    PROPERTY(bool, Depleted, depleted)
    PROPERTY(bool, Claimed, claimed)
    PROPERTY(std::string, Type, challengeType)

private:
    Setting<int> goalAmount{"goalAmount", 0};
    Setting<int> collected{"collected", 0};
    Setting<bool> depleted{"depleted", false};   // true if the task's day is over
    Setting<bool> claimed{"claimed", true};
    Setting<std::string> challengeType{"challengeType", "None"};
};

}  // namespace Corvex
