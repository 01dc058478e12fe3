#pragma once

#include <initializer_list>
#include <string>

#include "game/config/liveops/MicroEvent.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/state/liveops/TriggerItemSetting.h"

namespace Corvex {

class MicroEventsSetting;
class UserSettings;

// The player's progress in a micro event. Call the static functions when the player does something that counts for a kind
// of goal. They update all running events with that goal.
class MicroEventSetting : public TriggerItemSetting {
public:
    explicit MicroEventSetting(MicroEventsSetting& microEvents);

    static void ProgressFor(MicroEvent::Goal goal, int value);
    static void ProgressFor(std::initializer_list<MicroEvent::Goal> goals);   // adds 1 to each goal
    static void UpdateOnLevelLost();                                          // resets goals such as WinLevelsWithoutLosing

    void Activate(const CorvexConfigurable& microEvent, Placements placement, const std::string& reason) override;
    void ProgressFor(const MicroEvent& microEvent, int value);
    void ClaimReward() { rewardClaimed.SetValue(true); }
    void Repeat();   // restarts the same goal
    void DeactivateIfPossible(const TriggerConfigurable& item, bool force, std::optional<Placements> placement,
                              ItemEndReason endReason) override;

    int GetProgressToTarget() const { return progressToTarget.GetValue(); }
    int GetTarget() const { return target.GetValue(); }   // in cents for the goal PayDollar
    bool ReachedTarget() const { return GetProgressToTarget() >= GetTarget(); }
    int GetRemainingProgressToTarget() const { return GetTarget() - GetProgressToTarget(); }
    int GetStep() const { return step.GetValue(); }
    int GetTotalSteps() const { return totalSteps.GetValue(); }
    int GetRepeatsLeft() const { return repeatCount.GetValue(); }
    int GetLimit() const { return limit.GetValue(); }
    bool GetRewardClaimed() const { return rewardClaimed.GetValue(); }
    bool GetSentCompletion() const { return sentCompletion.GetValue(); }
    bool GetIsUpgraded() const { return isUpgraded.GetValue(); }
    void Upgrade() { isUpgraded.SetValue(true); }

    std::optional<Bundle> GetReward(const MicroEvent& microEvent) const;   // for reaching the goal

    // Set by the event's popup and its widgets.
    Setting<int>& GetLastSeenProgress() { return lastSeenProgress; }
    Setting<bool>& GetInteracted() { return interacted; }

private:
    void SaveStep(const MicroEvent& microEvent);
    void AddSurplusOfPreviousStep(const MicroEvent& microEvent);
    void SetTarget(const MicroEvent::GoalConfig& goal);
    void SendCompletionIfFinished(const MicroEvent& microEvent);

    MicroEventsSetting& microEvents;
    Setting<bool> sentCompletion{"sentCompletion", false};
    Setting<int> progressToTarget{"progressToTarget", 0};
    Setting<int> target{"target", 0};
    Setting<int> step{"step", 0};
    Setting<int> totalSteps{"totalSteps", 0};
    Setting<int> lastSeenProgress{"lastSeenProgress", 0};
    Setting<bool> rewardClaimed{"rewardClaimed", false};
    Setting<int> limit{"limit", 0};
    Setting<int> repeatCount{"repeatCount", 0};
    Setting<bool> isUpgraded{"upgraded", false};
    Setting<bool> interacted{"interacted", false};
};

// The states of all micro events, by their keys.
class MicroEventsSetting : public Setting<> {
public:
    explicit MicroEventsSetting(UserSettings& userSettings);
    UserSettings& GetUserSettings() const { return userSettings; }

    MicroEventSetting& operator[](const MicroEvent& microEvent) { return microEvents[microEvent.GetKey()]; }
    MicroEventSetting& GetBy(int numericId, int variantId) {
        return microEvents[TriggerConfigurable::GetKey(numericId, variantId)];
    }
    bool Has(const MicroEvent& microEvent) const { return microEvents.Has(microEvent.GetKey()); }

    // If the player exceeds the target of a step in a chain, the surplus is added to the next step. The key is the next step's id.
    SettingsDict<Setting<int>>& GetLeftoverProgress() { return leftoverProgress; }

private:
    UserSettings& userSettings;
    SettingsDict<MicroEventSetting> microEvents{"microEvents",
                                                [this] { return std::make_shared<MicroEventSetting>(*this); }};
    SettingsDict<Setting<int>> leftoverProgress{"leftover"};
};

}  // namespace Corvex
