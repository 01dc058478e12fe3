#include "game/state/events/StreakEventSetting.h"

#include <algorithm>

#include "game/board/content/LevelData.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataEntry;

StreakEventSetting::StreakEventSetting(UserProgress& progress)
    : EventSetting(progress, "StreakEvent", CorvexEvent::EventTypes::StreakEvent) {
    AddSyncedSettings(currentNode, lastSeenNode, currentStrike, lastSeenStrike, maxReachedNode, lastCheckPointIndex,
                      lastSeenMaxReachedNode, shouldFall, showRefill, hasSeenEvent, isEventCompleted,
                      requireVisualUpdate, hasSeenEventCompleted, tempStreakEventLose, interacted, claimedRewards,
                      showMenuProgress, lostStrikesCount);
}

// --- What its record says

const StreakEvent* StreakEventSetting::GetCurrentConfig() const {
    return dynamic_cast<const StreakEvent*>(GetRecord());
}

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
    const auto* record = dynamic_cast<const StreakEvent*>(&event);
    Assertions::Assert::IsTrue(record != nullptr);
    const int strikes = record ? record->GetStrikeCount() : 1;
    SetLastSeenNode(0);
    SetCurrentNode(0);
    SetLastSeenStrike(strikes);
    SetCurrentStrike(strikes);
    EventSetting::Activate(event, placement, reason);
    refreshStreakEvent();
}

// --- Levels

// What is at stake is saved at the start. Levels that were won before count for nothing.
void StreakEventSetting::HandleLevelStart(const Zuzivaz::LevelData* level, bool isTileSetMode) {
    const auto isNew = [&] { return level && GetUserProgress().GetLevel(level->worldLevelIndex).GetWinCount() == 0; };
    tempStreakEventLose.SetValue(IsActive() && (isTileSetMode || isNew()));
}

void StreakEventSetting::HandleLevelQuit(LeaveLevelType leaveType) {
    tempStreakEventLose.SetValue(false);
    if (!IsActive() || GetReachedFinalNode()) return;
    const bool hasWon = leaveType == LeaveLevelType::Win;
    if (hasWon) {
        IncreaseCurrentNode();
        SetShowMenuProgress(true);
    } else {
        RemoveStrike();
    }
    Report(hasWon);
}

void StreakEventSetting::ApplyTempStreakEventLose() {
    if (tempStreakEventLose.GetValue()) RemoveStrike();
    tempStreakEventLose.SetValue(false);
}

void StreakEventSetting::IncreaseCurrentNode() {
    if (!IsActive() || GetReachedFinalNode()) return;
    if (GetShouldFall()) {   // nobody has seen the fall, and now nobody will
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
    if (!IsActive() || GetReachedFinalNode() || GetNoFallBack()) return;
    SetCurrentStrike(std::clamp(GetCurrentStrike() - 1, 0, GetStrikesCount()));
    if (GetCurrentStrike() > 0) {
        SetLastSeenStrike(std::min(GetCurrentStrike() + 1, GetStrikesCount()));   // so that one balloon bursts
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
