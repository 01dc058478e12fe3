#include "game/state/liveops/MicroEventsSetting.h"

#include <algorithm>
#include <cmath>

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/liveops/LiveOpsReports.h"
#include "game/state/ports/ITriggers.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;
using Goal = MicroEvent::Goal;

namespace {

IMicroEvents* GetManager() {
    const auto triggers = DataFramework::Find<ITriggers>();
    return triggers ? &triggers->GetMicroEvents() : nullptr;
}

// Calls `act` for all running events with one of these goals.
void ForEachActive(std::initializer_list<Goal> goals, const auto& act) {
    auto* manager = GetManager();
    if (!manager) return;
    for (const auto& [me, setting] : manager->GetActive()) {
        if (!me->goal || !me->goal->goal || std::ranges::find(goals, *me->goal->goal) == goals.end()) continue;
        act(*me, *setting);
    }
}

}  // namespace

MicroEventSetting::MicroEventSetting(MicroEventsSetting& microEvents)
    : TriggerItemSetting(microEvents.GetUserSettings().GetProgress()), microEvents(microEvents) {
    AddRunSettings();
    AddSyncedSettings(sentCompletion, variantId, progressToTarget, target, step, totalSteps, lastSeenProgress,
                      rewardClaimed, limit, repeatCount, isUpgraded, interacted, reward);
}

void MicroEventSetting::ProgressFor(Goal goal, int value) {
    ForEachActive({goal}, [=](const MicroEvent& me, MicroEventSetting& setting) { setting.ProgressFor(me, value); });
}

void MicroEventSetting::ProgressFor(std::initializer_list<Goal> goals) {
    ForEachActive(goals, [](const MicroEvent& me, MicroEventSetting& setting) { setting.ProgressFor(me, 1); });
}

void MicroEventSetting::UpdateOnLevelLost() {
    ForEachActive({Goal::WinHardLevelsWithoutLosing, Goal::WinLevelsWithoutLosing},
                  [](const MicroEvent&, MicroEventSetting& setting) {
                      if (!setting.ReachedTarget()) setting.progressToTarget.Reset();
                  });
}

void MicroEventSetting::Activate(const CorvexConfigurable& configurable, Placements placement,
                                 const std::string& reason) {
    const auto& me = static_cast<const MicroEvent&>(configurable);
    TriggerItemSetting::Activate(me, placement, reason);
    for (Setting<>* value : std::initializer_list<Setting<>*>{&sentCompletion, &progressToTarget, &target,
                                                              &lastSeenProgress, &rewardClaimed, &limit, &isUpgraded}) {
        value->Reset();
    }
    if (me.goal) SetTarget(*me.goal);
    PromiseReward(me);

    auto* manager = GetManager();
    int total = 1;
    const bool isInChain = me.isChained || !me.chainedME.empty();
    if (isInChain || me.goal) {
        step.SetValue(isInChain && manager ? manager->GetStep(me, total) : 1);
        totalSteps.SetValue(total);
    }
    for (const MicroEvent::EffectConfig& entry : me.effects) {
        if (entry.effect == MicroEvent::Effect::ShopSaleLimited) limit.SetValue(static_cast<int>(entry.effectValue));
    }

    DataFramework::Get<AnalyticsDataDispatcher>()->FireTriggerConfigurableStarted(
        LiveOpsReports::DescribeStart(me, *this, placement));
    if (manager) manager->MicroEventUpdatedSignal();

    Setting<int>& leftover = microEvents.GetLeftoverProgress()[me.id];
    if (me.isChained && leftover.IsModified()) {
        ProgressFor(me, leftover.GetValue());
        leftover.Reset();
    }
}

void MicroEventSetting::SetTarget(const MicroEvent::GoalConfig& goal) {
    const bool isMoney = goal.goal == Goal::PayDollar;
    target.SetValue(isMoney ? static_cast<int>(std::lround(goal.target * 100)) : static_cast<int>(goal.target));
    repeatCount.SetValue(goal.repeatCount);
}

void MicroEventSetting::PromiseReward(const MicroEvent& me) {
    reward.Reset();
    if (const auto now = GetReward(me)) reward.SetParsedValue(*now);
}

std::optional<Bundle> MicroEventSetting::GetReward(const MicroEvent& me) const {
    if (reward.IsModified()) return reward.GetParsedValue();
    return microEvents.GetUserSettings().GetProgress().GetConfiguration().GetBundleById(me.GetGoalRewardBundleId(*this));
}

void MicroEventSetting::Upgrade(const MicroEvent& me) {
    if (GetIsUpgraded()) return;
    isUpgraded.SetValue(true);
    PromiseReward(me);
}

void MicroEventSetting::ProgressFor(const MicroEvent& me, int value) {
    progressToTarget.SetValue(GetProgressToTarget() + value);
    SendCompletionIfFinished(me);
}

void MicroEventSetting::SendCompletionIfFinished(const MicroEvent& me) {
    if (!ReachedTarget() || GetSentCompletion()) return;
    if (GetRepeatCount() != 0) repeatCount.SetValue(GetRepeatCount() - 1);
    sentCompletion.SetValue(true);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireMicroEventGoalCompleted(
        LiveOpsReports::Describe(me, *this, Placements::None));
}

void MicroEventSetting::Repeat() {
    progressToTarget.Reset();
    lastSeenProgress.Reset();
    rewardClaimed.Reset();
    sentCompletion.Reset();
}

void MicroEventSetting::DeactivateIfPossible(const TriggerConfigurable& item, bool force,
                                             std::optional<Placements> shownReason, ItemEndReason endReason) {
    if (!IsRunning()) return;
    const auto& me = static_cast<const MicroEvent&>(item);
    const bool isClaimed = me.effects.empty() && ReachedTarget() && GetRewardClaimed();
    const bool isOwed = me.goal && ReachedTarget() && !GetRewardClaimed();   // such events don't end, even if they have expired
    const bool isRightVersion = me.FitsInVersionSegmentation();
    const bool isValid = me.IsValid();
    if (!isClaimed && !force && (isOwed || (isRightVersion && isValid && !IsExpired(me)))) return;

    Assert::IsTrue(isValid, "ME " + me.id + " is not valid. So it will end now.");
    Assert::IsTrue(isRightVersion, "ME " + me.id + " is not in valid version. So it will end now.");
    DataFramework::Get<AnalyticsDataDispatcher>()->FireTriggerConfigurableEnded(
        LiveOpsReports::DescribeEnd(me, *this, shownReason, endReason));
    EndRun(me, shownReason, endReason);
    repeatCount.Reset();
}

MicroEventsSetting::MicroEventsSetting(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("microEvents");
    AddSyncedSettings(microEvents, leftoverProgress);
}

// Purchases can upgrade an event (see MicroEvent::minTier). These functions return the normal or the upgraded value.
const std::string& MicroEvent::GetSkin(const MicroEventSetting& setting) const {
    return setting.GetIsUpgraded() ? upgradeSkin : skin;
}

std::string MicroEvent::GetGoalRewardBundleId(const MicroEventSetting& setting) const {
    if (!goal) return {};
    return setting.GetIsUpgraded() ? goal->upgradedRewardBundleId : goal->rewardBundleId;
}

float MicroEvent::EffectConfig::GetEffectValue(const MicroEventSetting& setting) const {
    return setting.GetIsUpgraded() ? upgradeEffectValue : effectValue;
}

}  // namespace Corvex
