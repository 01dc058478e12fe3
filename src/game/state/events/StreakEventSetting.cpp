#include "game/state/events/StreakEventSetting.h"

#include <algorithm>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/state/events/LateGifts.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

template class JsonSetting<std::map<int, Bundle>>;

using namespace AnalyticsDataDispatching;

StreakEventSetting::StreakEventSetting(UserProgress& progress)
    : EventSettingOf(progress, "StreakEvent") {
    AddSyncedSettings(currentNode, lastSeenNode, currentStrike, lastSeenStrike, maxReachedNode, lastCheckPointIndex,
                      lastSeenMaxReachedNode, shouldFall, showRefill, hasSeenEvent, isEventCompleted,
                      requireVisualUpdate, hasSeenEventCompleted, tempStreakEventLose, interacted, claimedRewards,
                      showMenuProgress, lostStrikesCount, reachedRewards);
}

// --- Configuration

bool StreakEventSetting::IsActive() const {
    const StreakEvent* event = IsConfigurableActive() ? GetCurrentConfig() : nullptr;
    return event && event->nodesCount > 0 && GetUserProgress().GetCurrentLevelIndex() >= event->minLevel - 1;
}

int StreakEventSetting::GetNodesCount() const {
    const StreakEvent* event = GetCurrentConfig();
    return event ? event->nodesCount : 0;
}
int StreakEventSetting::GetStrikesCount() const {
    const StreakEvent* event = GetCurrentConfig();
    return event ? event->GetStrikeCount() : 1;
}
bool StreakEventSetting::GetFallBackToStart() const {
    const StreakEvent* event = GetCurrentConfig();
    return event && event->fallbackToStart;
}
bool StreakEventSetting::GetRefillAtCheckPoint() const {
    const StreakEvent* event = GetCurrentConfig();
    return event && event->refillAtCheckPoint;
}
bool StreakEventSetting::GetNoFallBack() const {
    const StreakEvent* event = GetCurrentConfig();
    return !event || event->strikesCount < 1;
}

std::vector<StreakEvent::CheckPoint> StreakEventSetting::GetCheckPoints() const {
    const StreakEvent* event = GetCurrentConfig();
    return event ? event->GetValidCheckPoints() : std::vector<CheckPoint>();
}

int StreakEventSetting::GetCheckPointNode(int offset) const {
    const auto checkPoints = GetCheckPoints();
    if (checkPoints.empty()) return 0;
    return checkPoints[std::clamp<int>(lastCheckPointIndex.GetValue() + offset, 0, std::ssize(checkPoints) - 1)].nodeId;
}

bool StreakEventSetting::GetRequireVisualUpdate() const {
    return !GetHasSeenEvent() || requireVisualUpdate.GetValue() || (GetReachedFinalNode() && !GetHasSeenEventCompleted());
}

void StreakEventSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    const int strikes = GetOwn(event).GetStrikeCount();
    SetLastSeenNode(0);
    SetCurrentNode(0);
    SetLastSeenStrike(strikes);
    SetCurrentStrike(strikes);
    lostStrikesPerStep.clear();
    EventSetting::Activate(event, placement, reason);
    refreshStreakEvent();
}

// --- Gifts

std::optional<Bundle> StreakEventSetting::FindReward(int nodeId) const {
    const auto& reached = reachedRewards.GetParsedValue();
    if (const auto known = reached.find(nodeId); known != reached.end()) return known->second;
    const auto floors = GetCheckPoints();
    const auto floor = std::ranges::find(floors, nodeId, &CheckPoint::nodeId);
    return floor != floors.end() ? GetConfiguration().GetBundleById(floor->bundleId) : std::nullopt;
}

// The goods and `claimedRewards` are saved at the same time, so the reward can't be granted twice.
std::optional<Bundle> StreakEventSetting::GrantReward(int nodeId) {
    std::optional<Bundle> reward = FindReward(nodeId);
    if (!reward || IsRewardClaimed(nodeId)) return {};
    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::StreakEvent, ItemReceivedReasonGroup::StreakEvent}, *reward);
    claimedRewards[nodeId].SetValue(true);
    return reward;
}

// Grants all rewards that the player has reached in time, even if the map hasn't shown them.
void StreakEventSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    if (IsConfigurableActive()) {
        Bundle late;
        const auto grant = [&](int nodeId) { late.AddGoods(GrantReward(nodeId).value_or(Bundle())); };
        for (const CheckPoint& floor : GetCheckPoints()) {
            if (floor.nodeId <= GetCurrentNode()) grant(floor.nodeId);
        }
        for (const auto& [nodeId, reward] : reachedRewards.GetParsedValue()) grant(nodeId);
        GetUserProgress().GetLateGifts().Add(late, IsEventCompleted() ? GiftType::StreakEventFinal : GiftType::StreakEventRegular);
    }
    EventSetting::Deactivate(event, placement, reason);
}

void StreakEventSetting::ResumeRun(const CorvexConfigurable& event) {
    EventSetting::ResumeRun(event);
    refreshStreakEvent();
}

// --- Levels

// Returns true if the level can change the player's place in the lighthouse. Levels that the player has won before can't, unless
// they belong to a tile set event.
bool StreakEventSetting::IsCounted(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const {
    return dynamic_cast<const Zuzivaz::TileSetLevelContext*>(&context) ||
           GetUserProgress().GetLevel(level.worldLevelIndex).GetWinCount() == 0;
}

void StreakEventSetting::HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {
    tempStreakEventLose.SetValue(IsActive() && IsCounted(context, level));
}

void StreakEventSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context,
                                         const Zuzivaz::LevelData& level) {
    if (!IsCounted(context, level)) return;
    tempStreakEventLose.SetValue(false);
    if (!CanClimb()) return;
    const bool hasWon = leaveType == LeaveLevelType::Win;
    if (hasWon) {
        IncreaseCurrentNode();
        SetShowMenuProgress(true);
    } else {
        RemoveStrike();
    }
    Report(hasWon);
}

void StreakEventSetting::HandleUnfinishedLevel() {
    if (tempStreakEventLose.GetValue()) RemoveStrike();
    tempStreakEventLose.SetValue(false);
}

void StreakEventSetting::IncreaseCurrentNode() {
    if (!CanClimb()) return;
    if (GetShouldFall()) {   // don't show the last fall any more, because the player has won a level since
        SetLastSeenNode(GetCurrentNode());
        SetLastSeenStrike(GetCurrentStrike());
        SetShouldFall(false);
    }
    SetCurrentNode(std::clamp(GetCurrentNode() + 1, 0, GetNodesCount()));
    if (GetCurrentNode() >= GetNextCheckPoint()) OnNewCheckPointReached();
    maxReachedNode.SetValue(std::max(maxReachedNode.GetValue(), GetCurrentNode()));
    isEventCompleted.SetValue(GetReachedFinalNode());
}

void StreakEventSetting::OnNewCheckPointReached() {
    lastCheckPointIndex.SetValue(lastCheckPointIndex.GetValue() + 1);
    if (const auto reward = FindReward(GetLastCheckPoint())) {
        auto reached = reachedRewards.GetParsedValue();
        reached.emplace(GetLastCheckPoint(), *reward);
        reachedRewards.SetParsedValue(reached);
    }
    AdditionalData entries;
    entries["eventProgression.streakEvent.CheckpointReached"] = AnalyticsDataEntry<int>{lastCheckPointIndex.GetValue()};
    entries["eventProgression.streakEvent.StepsCompleted"] = AnalyticsDataEntry<int>{GetCurrentNode()};
    UpdateEventState(*GetCurrentConfig(), {}, "StreakEventCheckpointReached", entries);

    if (GetRefillAtCheckPoint()) {
        if (!GetShowRefill()) SetLastSeenStrike(GetCurrentStrike());
        SetShowRefill(true);
        SetCurrentStrike(GetStrikesCount());
    }
    const bool isPassedAgain = GetFallBackToStart() && !GetShowRefill() && GetCurrentNode() <= maxReachedNode.GetValue();
    requireVisualUpdate.SetValue(!isPassedAgain);
}

void StreakEventSetting::RemoveStrike() {
    if (!CanClimb() || GetNoFallBack()) return;
    SetCurrentStrike(std::clamp(GetCurrentStrike() - 1, 0, GetStrikesCount()));
    if (GetCurrentStrike() > 0) {
        SetLastSeenStrike(std::min(GetCurrentStrike() + 1, GetStrikesCount()));   // makes the popup show one bursting balloon
    } else {
        ResetToLastCheckPoint();
    }
    tempStreakEventLose.SetValue(false);
    ++lostStrikesPerStep[std::to_string(GetCurrentNode())];
    lostStrikesCount.SetValue(lostStrikesCount.GetValue() + 1);
}

void StreakEventSetting::ResetToLastCheckPoint() {
    if (GetFallBackToStart()) lastCheckPointIndex.SetValue(0);
    SetCurrentStrike(GetStrikesCount());
    SetLastSeenNode(GetCurrentNode());
    SetCurrentNode(GetLastCheckPoint());
    SetShouldFall(GetLastSeenNode() != GetCurrentNode());
    SetLastSeenStrike(GetShouldFall() ? 1 : GetStrikesCount());
    requireVisualUpdate.SetValue(GetShouldFall());
}

void StreakEventSetting::SyncProgress() {
    SetHasSeenEvent(true);
    SetShouldFall(false);
    SetShowRefill(false);
    requireVisualUpdate.SetValue(false);
    SetLastSeenNode(GetCurrentNode());
    SetLastSeenStrike(GetCurrentStrike());
    SetLastSeenMaxReachedNode(maxReachedNode.GetValue());
}

void StreakEventSetting::Report(bool hasWon) {
    const std::string prefix = "eventProgression.streakEvent.";
    AdditionalData entries;
    entries[prefix + "Win"] = AnalyticsDataEntry<bool>{hasWon};
    entries[prefix + "StepsCompleted"] = AnalyticsDataEntry<int>{GetCurrentNode()};
    entries[prefix + "TotalLostStrikes"] = AnalyticsDataEntry<int>{lostStrikesCount.GetValue()};
    entries[prefix + "LostStrikesPerStep"] =
        AnalyticsDataEntry<std::string>{Extension::JsonExtension::ToText(Engine::ToJson(lostStrikesPerStep))};
    UpdateEventState(*GetCurrentConfig(), {}, "StreakEvent", entries);
}

}  // namespace Corvex
