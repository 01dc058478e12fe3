#pragma once

#include <string>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// One of the tasks of the day. One that was never set is claimed, and of no type.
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
    Setting<bool> depleted{"depleted", false};   // its day is over
    Setting<bool> claimed{"claimed", true};
    Setting<std::string> challengeType{"challengeType", "None"};
};

}  // namespace Corvex
