#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Whether the player was asked to allow tracking, and when to ask again.
class IdfaSetting : public Setting<> {
public:
    // The IDFA is an ID by which advertisers recognize the phone. The game asks the player whether it may use this ID. If they
    // refuse, it asks again some levels later. If they agree, they can get a reward.
    IdfaSetting() {
        SetName("idfa");
        // The order of these settings is part of the saved data.
        AddSettings(trackingStatus, reminderCount, nextReminderAtLevel, rewardBundleId);
        AddSyncedSetting(rewardCollected);
        AddSetting(tempPlacement);
    }

    PROPERTY(int, TrackingStatus, trackingStatus)
    PROPERTY(int, ReminderCount, reminderCount)
    PROPERTY(int, NextReminderAtLevel, nextReminderAtLevel)
    PROPERTY(std::string, RewardBundleId, rewardBundleId)
    PROPERTY(bool, RewardCollected, rewardCollected)
    PROPERTY(std::string, TempPlacement, tempPlacement)   // where the player was last asked, for the report about their answer

private:
    Setting<int> trackingStatus{"trackingStatus", 0};
    Setting<int> reminderCount{"reminderCount", -1};
    Setting<int> nextReminderAtLevel{"nextReminderAtLevel", 0};
    Setting<std::string> rewardBundleId{"rewardBundleId", ""};
    Setting<bool> rewardCollected{"rewardCollected", false};
    Setting<std::string> tempPlacement{"tempPlacement", ""};
};

}  // namespace Corvex
