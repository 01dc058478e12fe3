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
                      requireVisualUpdate, hasSeenEventCompleted, isStrikeAtStake, interacted, claimedRewards,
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
int StreakEventSetting::GetMaxBalloons() const {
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

// Starts a new event, in which the player climbs a lighthouse by winning levels. A node is a floor. Balloons keep the player
// from falling. The configuration calls them strikes.
void StreakEventSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    const int balloons = GetOwn(event).GetStrikeCount();
    SetLastSeenNode(0);
    SetCurrentNode(0);
    SetLastSeenBalloons(balloons);
    SetBalloonsLeft(balloons);
    lostStrikesPerStep.clear();
    EventSetting::Activate(event, placement, reason);
    refreshStreakEvent();
}

// --- Gifts

// Returns the reward of a floor in the lighthouse. If the player has already reached the floor, returns the reward that was
// configured at that time.
std::optional<Bundle> StreakEventSetting::FindReward(int nodeId) const {
    const auto& savedRewards = reachedRewards.GetParsedValue();
    if (const auto saved = savedRewards.find(nodeId); saved != savedRewards.end()) return saved->second;
    const auto checkPoints = GetCheckPoints();
    const auto checkPoint = std::ranges::find(checkPoints, nodeId, &CheckPoint::nodeId);
    return checkPoint != checkPoints.end() ? GetConfiguration().GetBundleById(checkPoint->bundleId) : std::nullopt;
}

// The goods and `claimedRewards` are saved at the same time, so the reward can't be granted twice. GrantUnseen() keeps the counters
// as they are until the player sees the reward.
std::optional<Bundle> StreakEventSetting::GrantReward(int nodeId) {
    std::optional<Bundle> reward = FindReward(nodeId);
    if (!reward || IsRewardClaimed(nodeId)) return {};
    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::StreakEvent, ItemReceivedReasonGroup::StreakEvent}, *reward);
    claimedRewards[nodeId].SetValue(true);
    return reward;
}

// Grants all rewards that the player has reached in time, but hasn't seen yet. The map shows them later, in one box.
void StreakEventSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    if (IsConfigurableActive()) {
        Bundle lateRewards;
        const auto grant = [&](int nodeId) { lateRewards.AddGoods(GrantReward(nodeId).value_or(Bundle())); };
        for (const CheckPoint& checkPoint : GetCheckPoints()) {
            if (checkPoint.nodeId <= GetCurrentNode()) grant(checkPoint.nodeId);
        }
        // These are also known if the event is missing from the calendar. GrantReward() never grants a reward twice.
        for (const auto& [nodeId, reward] : reachedRewards.GetParsedValue()) grant(nodeId);
        const GiftType box = IsEventCompleted() ? GiftType::StreakEventFinal : GiftType::StreakEventRegular;
        GetUserProgress().GetLateGifts().ShowLater(lateRewards, box);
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
    isStrikeAtStake.SetValue(IsActive() && IsCounted(context, level));
}

// Lets the player climb one floor of the lighthouse if they have won the level. Otherwise they lose one of their balloons.
void StreakEventSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context,
                                         const Zuzivaz::LevelData& level) {
    if (!IsCounted(context, level)) return;
    isStrikeAtStake.SetValue(false);
    if (!CanClimb()) return;
    const bool hasWon = leaveType == LeaveLevelType::Win;
    if (hasWon) {
        IncreaseCurrentNode();
        SetHasNewsForMap(true);
    } else {
        LoseBalloon();
    }
    ReportLevel(hasWon);
}

void StreakEventSetting::HandleUnfinishedLevel() {
    if (isStrikeAtStake.GetValue()) LoseBalloon();
    isStrikeAtStake.SetValue(false);
}

// Moves the player up by one floor of the lighthouse. The event's popup shows the change when it opens the next time. It starts
// with the `LastSeen…` values.
void StreakEventSetting::IncreaseCurrentNode() {
    if (!CanClimb()) return;
    if (GetShouldFall()) {   // don't show the last fall any more, because the player has won a level since
        SetLastSeenNode(GetCurrentNode());
        SetLastSeenBalloons(GetBalloonsLeft());
        SetShouldFall(false);
    }
    SetCurrentNode(std::clamp(GetCurrentNode() + 1, 0, GetNodesCount()));
    if (GetCurrentNode() >= GetNextCheckPoint()) OnNewCheckPointReached();
    maxReachedNode.SetValue(std::max(maxReachedNode.GetValue(), GetCurrentNode()));
    isEventCompleted.SetValue(GetReachedFinalNode());
}

// A checkpoint is a floor of the lighthouse with a reward. Saves the reward until the event's popup grants it. If the event is
// configured to do that, the player also gets all their balloons back.
void StreakEventSetting::OnNewCheckPointReached() {
    lastCheckPointIndex.SetValue(lastCheckPointIndex.GetValue() + 1);
    if (const auto reward = FindReward(GetLastCheckPoint())) {
        auto savedRewards = reachedRewards.GetParsedValue();
        savedRewards.emplace(GetLastCheckPoint(), *reward);
        reachedRewards.SetParsedValue(savedRewards);
    }
    AdditionalData entries;
    entries["eventProgression.streakEvent.CheckpointReached"] = AnalyticsDataEntry<int>{lastCheckPointIndex.GetValue()};
    entries["eventProgression.streakEvent.StepsCompleted"] = AnalyticsDataEntry<int>{GetCurrentNode()};
    ReportProgress(*GetCurrentConfig(), /*placement=*/{}, "StreakEventCheckpointReached", entries);

    if (GetRefillAtCheckPoint()) {
        const bool isRefillPending = GetShowRefill();   // the popup hasn't shown the last refill yet, and shows both as one
        if (!isRefillPending) SetLastSeenBalloons(GetBalloonsLeft());
        SetShowRefill(true);
        SetBalloonsLeft(GetMaxBalloons());
    }
    // Players who fall back to the ground pass the same checkpoints again. Then there is nothing new to show, except a refill. The
    // caller only updates `maxReachedNode` after this function.
    const bool isPassedAgain = GetFallBackToStart() && GetCurrentNode() <= maxReachedNode.GetValue();
    requireVisualUpdate.SetValue(!isPassedAgain || GetShowRefill());
}

// Takes one of the balloons that keep the player from falling, because they haven't won a level. After the last balloon, the player
// falls, and gets new balloons.
void StreakEventSetting::LoseBalloon() {
    if (!CanClimb() || GetNoFallBack()) return;
    SetBalloonsLeft(std::clamp(GetBalloonsLeft() - 1, 0, GetMaxBalloons()));
    if (GetBalloonsLeft() > 0) {
        SetLastSeenBalloons(std::min(GetBalloonsLeft() + 1, GetMaxBalloons()));   // makes the popup show one bursting balloon
    } else {
        ResetToLastCheckPoint();
    }
    isStrikeAtStake.SetValue(false);
    // Analytics counts lost balloons by floor. After a fall, the balloon counts for the floor on which the player has landed.
    ++lostStrikesPerStep[std::to_string(GetCurrentNode())];
    lostStrikesCount.SetValue(lostStrikesCount.GetValue() + 1);
}

// Lets the player fall to the last checkpoint, or to the ground, depending on the configuration, and gives them new balloons.
// The event's popup shows the fall when it opens the next time. It starts with the `LastSeen…` values.
void StreakEventSetting::ResetToLastCheckPoint() {
    if (GetFallBackToStart()) lastCheckPointIndex.SetValue(0);
    SetBalloonsLeft(GetMaxBalloons());
    SetLastSeenNode(GetCurrentNode());
    SetCurrentNode(GetLastCheckPoint());
    const bool hasFallen = GetLastSeenNode() != GetCurrentNode();   // false if the player already was at the checkpoint
    SetShouldFall(hasFallen);
    SetLastSeenBalloons(hasFallen ? 1 : GetMaxBalloons());   // before a fall, the popup shows how the last balloon bursts
    requireVisualUpdate.SetValue(hasFallen);
}

// Called when the event's popup has shown all changes. Marks them as seen, so that the popup doesn't show them again.
void StreakEventSetting::MarkChangesAsSeen() {
    SetHasSeenEvent(true);
    SetShouldFall(false);
    SetShowRefill(false);
    requireVisualUpdate.SetValue(false);
    SetLastSeenNode(GetCurrentNode());
    SetLastSeenBalloons(GetBalloonsLeft());
    SetLastSeenMaxReachedNode(maxReachedNode.GetValue());
}

// Reports how the last level has changed the player's place in the lighthouse. A strike is a balloon.
void StreakEventSetting::ReportLevel(bool hasWon) {
    const std::string prefix = "eventProgression.streakEvent.";
    AdditionalData entries;
    entries[prefix + "Win"] = AnalyticsDataEntry<bool>{hasWon};
    entries[prefix + "StepsCompleted"] = AnalyticsDataEntry<int>{GetCurrentNode()};
    entries[prefix + "TotalLostStrikes"] = AnalyticsDataEntry<int>{lostStrikesCount.GetValue()};
    entries[prefix + "LostStrikesPerStep"] =
        AnalyticsDataEntry<std::string>{Extension::JsonExtension::ToText(Engine::ToJson(lostStrikesPerStep))};
    ReportProgress(*GetCurrentConfig(), /*placement=*/{}, "StreakEvent", entries);
}

}  // namespace Corvex
