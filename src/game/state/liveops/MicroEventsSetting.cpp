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

// Calls `action` for all running events with one of these goals.
void ForEachActive(std::initializer_list<Goal> goals, const auto& action) {
    auto* manager = GetManager();
    if (!manager) return;
    for (const auto& [microEvent, setting] : manager->GetActive()) {
        const std::optional<Goal> goal = microEvent->goal ? microEvent->goal->goal : std::nullopt;
        const bool isWanted = goal && std::ranges::find(goals, *goal) != goals.end();
        if (isWanted) action(*microEvent, *setting);
    }
}

}  // namespace

// A micro event is a small task for the player, or an effect such as a discount. Lists all values that are saved about it, and also
// sent to the backend.
MicroEventSetting::MicroEventSetting(MicroEventsSetting& microEvents)
    : TriggerItemSetting(microEvents.GetUserSettings().GetProgress()), microEvents(microEvents) {
    AddCommonSettings();   // the values that are also saved about offers, for example whether it is running
    AddSyncedSettings(sentCompletion, variantId, progressToTarget, target, step, totalSteps, lastSeenProgress,
                      rewardClaimed, limit, repeatCount, isUpgraded, interacted);
}

void MicroEventSetting::ProgressFor(Goal goal, int value) {
    ForEachActive({goal},
                  [=](const MicroEvent& microEvent, MicroEventSetting& setting) { setting.ProgressFor(microEvent, value); });
}

void MicroEventSetting::ProgressFor(std::initializer_list<Goal> goals) {
    ForEachActive(goals, [](const MicroEvent& microEvent, MicroEventSetting& setting) { setting.ProgressFor(microEvent, 1); });
}

// Called when the player has lost a level. In some events, they have to win several levels without losing one. Their progress there
// starts again at 0, unless they have already won enough levels.
void MicroEventSetting::UpdateOnLevelLost() {
    ForEachActive({Goal::WinHardLevelsWithoutLosing, Goal::WinLevelsWithoutLosing},
                  [](const MicroEvent&, MicroEventSetting& setting) {
                      if (!setting.ReachedTarget()) setting.progressToTarget.Reset();
                  });
}

// Starts a micro event, which is a small task or a temporary effect such as a discount.
void MicroEventSetting::Activate(const CorvexConfigurable& configurable, Placements placement,
                                 const std::string& reason) {
    const auto& microEvent = static_cast<const MicroEvent&>(configurable);
    TriggerItemSetting::Activate(microEvent, placement, reason);
    for (Setting<>* value : std::initializer_list<Setting<>*>{&sentCompletion, &progressToTarget, &target,
                                                              &lastSeenProgress, &rewardClaimed, &limit, &isUpgraded}) {
        value->Reset();
    }
    if (microEvent.goal) SetTarget(*microEvent.goal);
    SaveStep(microEvent);   // some tasks form a chain; this one may be step 2 of 5
    // The game doesn't use this limit, but it is part of the state that is sent to the backend.
    for (const MicroEvent::EffectConfig& entry : microEvent.effects) {
        if (entry.effect == MicroEvent::Effect::ShopSaleLimited) limit.SetValue(static_cast<int>(entry.effectValue));
    }

    DataFramework::Get<AnalyticsDataDispatcher>()->FireTriggerConfigurableStarted(
        LiveOpsReports::DescribeStart(microEvent, *this, placement));
    if (auto* manager = GetManager()) manager->MicroEventUpdatedSignal();
    AddSurplusOfPreviousStep(microEvent);   // the player may have done more than the previous step required
}

// Some tasks form a chain, in which each unlocks the next. Saves the place of this task, for example 2 of 5. Outside a chain, it is
// 1 of 1.
void MicroEventSetting::SaveStep(const MicroEvent& microEvent) {
    const bool hasPreviousStep = microEvent.isChained, hasNextStep = !microEvent.chainedME.empty();
    const bool isInChain = hasPreviousStep || hasNextStep;
    const bool isTask = microEvent.goal.has_value();
    if (!isInChain && !isTask) return;
    const auto* manager = isInChain ? GetManager() : nullptr;
    const ChainStep chainStep = manager ? manager->GetStep(microEvent) : ChainStep();   // 1 of 1 by default
    step.SetValue(chainStep.number);
    totalSteps.SetValue(chainStep.stepCount);
}

// Some tasks form a chain, in which each unlocks the next. For example, the player has to win 3 levels, and then 5. If they have
// won 4 levels before they get the second task, one of them already counts for it.
void MicroEventSetting::AddSurplusOfPreviousStep(const MicroEvent& microEvent) {
    const std::string& receivingStep = microEvent.id;   // when a step ends, its surplus is saved for the step that gets it
    Setting<int>& surplus = microEvents.GetLeftoverProgress()[receivingStep];
    const bool hasPreviousStep = microEvent.isChained;
    if (!hasPreviousStep || !surplus.IsModified()) return;
    ProgressFor(microEvent, surplus.GetValue());
    surplus.Reset();
}

void MicroEventSetting::SetTarget(const MicroEvent::GoalConfig& goal) {
    const bool isMoney = goal.goal == Goal::PayDollar;
    target.SetValue(isMoney ? static_cast<int>(std::lround(goal.target * 100)) : static_cast<int>(goal.target));
    repeatCount.SetValue(goal.repeatCount);
}

std::optional<Bundle> MicroEventSetting::GetReward(const MicroEvent& microEvent) const {
    return microEvents.GetUserSettings().GetProgress().GetConfiguration().GetBundleById(microEvent.GetGoalRewardBundleId(*this));
}

void MicroEventSetting::ProgressFor(const MicroEvent& microEvent, int value) {
    progressToTarget.SetValue(GetProgressToTarget() + value);
    SendCompletionIfFinished(microEvent);
}

// Reports once that the player has reached the goal, and counts down how often the same goal starts again.
void MicroEventSetting::SendCompletionIfFinished(const MicroEvent& microEvent) {
    if (!ReachedTarget() || GetSentCompletion()) return;
    if (GetRepeatsLeft() != 0) repeatCount.SetValue(GetRepeatsLeft() - 1);   // a negative number means that it never stops
    sentCompletion.SetValue(true);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireMicroEventGoalCompleted(
        LiveOpsReports::Describe(microEvent, *this, Placements::None));
}

// Lets the player reach the same goal again, and get the reward again.
void MicroEventSetting::Repeat() {
    progressToTarget.Reset();
    lastSeenProgress.Reset();
    rewardClaimed.Reset();
    sentCompletion.Reset();
}

// Ends a micro event if it is over. Micro events are small tasks with a reward, or effects such as a discount, or both. `force`
// ends the event in any case. `placement` says where in the game the player is, for analytics.
void MicroEventSetting::DeactivateIfPossible(const TriggerConfigurable& item, bool force,
                                             std::optional<Placements> placement, ItemEndReason endReason) {
    if (!IsRunning()) return;
    const auto& microEvent = static_cast<const MicroEvent&>(item);
    // When the player has claimed the reward, the event is finished. But an effect lasts until the end date.
    const bool isFinished = ReachedTarget() && GetRewardClaimed() && microEvent.effects.empty();
    const bool isRightVersion = microEvent.FitsInVersionSegmentation();   // some events are only for certain versions of the game
    const bool isValid = microEvent.IsValid();   // false if the configuration lacks something, for example the reward
    const bool canContinue = !IsExpired(microEvent) && isRightVersion && isValid;
    const bool isRewardWaiting = microEvent.goal && ReachedTarget() && !GetRewardClaimed();   // the player can still claim it
    const bool isOver = isFinished || (!canContinue && !isRewardWaiting);
    if (!force && !isOver) return;

    // A failed assertion only writes a warning to the log. These tell why the event ends so early.
    Assert::IsTrue(isValid, "ME " + microEvent.id + " is not valid. So it will end now.");
    Assert::IsTrue(isRightVersion, "ME " + microEvent.id + " is not in valid version. So it will end now.");
    DataFramework::Get<AnalyticsDataDispatcher>()->FireTriggerConfigurableEnded(
        LiveOpsReports::DescribeEnd(microEvent, *this, placement, endReason));
    EndRun(microEvent, placement, endReason);
    repeatCount.Reset();   // if the event starts again, Activate() takes the number from the configuration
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
