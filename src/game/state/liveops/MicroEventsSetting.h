#pragma once

#include <initializer_list>
#include <string>

#include "game/config/liveops/MicroEvent.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/state/liveops/TriggerItemSetting.h"
#include "game/state/trees/PromisedBundle.h"

namespace Corvex {

class MicroEventsSetting;
class UserSettings;

// How far a player has come with a micro event. The game reports what the player does by kind of goal, and every event
// that runs and asks for it counts.
class MicroEventSetting : public TriggerItemSetting {
public:
    explicit MicroEventSetting(MicroEventsSetting& microEvents);

    static void ProgressFor(MicroEvent::Goal goal, int value);
    static void ProgressFor(std::initializer_list<MicroEvent::Goal> goals);   // by 1 each
    static void UpdateOnLevelLost();                                          // goals to win without losing begin anew

    void Activate(const CorvexConfigurable& me, Placements placement, const std::string& reason) override;
    void ProgressFor(const MicroEvent& me, int value);
    void ClaimReward() { rewardClaimed.SetValue(true); }
    void Repeat();   // the same goal once more
    void DeactivateIfPossible(const TriggerConfigurable& item, bool force, std::optional<Placements> shownReason,
                              ItemEndReason endReason) override;

    int GetProgressToTarget() const { return progressToTarget.GetValue(); }
    int GetTarget() const { return target.GetValue(); }   // of PayDollar in cents
    bool ReachedTarget() const { return GetProgressToTarget() >= GetTarget(); }
    int GetRemainingProgressToTarget() const { return GetTarget() - GetProgressToTarget(); }
    int GetStep() const { return step.GetValue(); }
    int GetTotalSteps() const { return totalSteps.GetValue(); }
    int GetRepeatCount() const { return repeatCount.GetValue(); }
    int GetLimit() const { return limit.GetValue(); }
    bool GetRewardClaimed() const { return rewardClaimed.GetValue(); }
    bool GetSentCompletion() const { return sentCompletion.GetValue(); }
    bool GetIsUpgraded() const { return isUpgraded.GetValue(); }
    void Upgrade(const MicroEvent& me);

    // What reaching the goal brings: as it was when the event began, like the goal itself.
    std::optional<Bundle> GetReward(const MicroEvent& me) const;

    // Written by its views.
    Setting<int>& GetLastSeenProgress() { return lastSeenProgress; }
    Setting<bool>& GetInteracted() { return interacted; }

private:
    void SetTarget(const MicroEvent::GoalConfig& goal);
    void PromiseReward(const MicroEvent& me);
    void SendCompletionIfFinished(const MicroEvent& me);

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
    PromisedBundle reward{"reward", {}};
};

// The state of all micro events, by their keys.
class MicroEventsSetting : public Setting<> {
public:
    explicit MicroEventsSetting(UserSettings& userSettings);
    UserSettings& GetUserSettings() const { return userSettings; }

    MicroEventSetting& operator[](const MicroEvent& me) { return microEvents[me.GetKey()]; }
    MicroEventSetting& GetBy(int numericId, int variantId) {
        return microEvents[TriggerConfigurable::GetKey(numericId, variantId)];
    }
    bool Has(const MicroEvent& me) const { return microEvents.Has(me.GetKey()); }

    // What was more than enough for a step of a chain, by the id of the next one.
    SettingsDict<Setting<int>>& GetLeftoverProgress() { return leftoverProgress; }

private:
    UserSettings& userSettings;
    SettingsDict<MicroEventSetting> microEvents{"microEvents",
                                                [this] { return std::make_shared<MicroEventSetting>(*this); }};
    SettingsDict<Setting<int>> leftoverProgress{"leftover"};
};

}  // namespace Corvex
