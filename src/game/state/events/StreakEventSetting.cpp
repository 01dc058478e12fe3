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

using namespace AnalyticsDataDispatching;

StreakEventSetting::StreakEventSetting(UserProgress& progress)
    : EventSettingOf(progress, "StreakEvent") {
    AddSyncedSettings(currentFloor, lastSeenFloor, balloonsLeft, lastSeenBalloons, highestFloor, lastCheckPointIndex,
                      lastSeenHighestFloor, shouldFall, showRefill, hasOpenedPopup, isEventCompleted,
                      requireVisualUpdate, hasSeenEventCompleted, isBalloonAtStake, hasSeenIntro, claimedRewards,
                      hasNewsForMap, lostBalloons);
}

// --- Configuration

bool StreakEventSetting::IsActive() const {
    const StreakEvent* event = IsConfigurableActive() ? GetCurrentConfig() : nullptr;
    return event && event->nodesCount > 0 && GetUserProgress().GetCurrentLevelIndex() >= event->minLevel - 1;
}

int StreakEventSetting::GetTopFloor() const {
    const StreakEvent* event = GetCurrentConfig();
    return event ? event->nodesCount : 0;
}
int StreakEventSetting::GetMaxBalloons() const {
    const StreakEvent* event = GetCurrentConfig();
    return event ? event->GetStrikeCount() : 1;
}
bool StreakEventSetting::FallsToGround() const {
    const StreakEvent* event = GetCurrentConfig();
    return event && event->fallbackToStart;
}
bool StreakEventSetting::RefillsAtCheckPoint() const {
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

int StreakEventSetting::GetCheckPointFloor(int offset) const {
    const auto checkPoints = GetCheckPoints();
    if (checkPoints.empty()) return 0;
    return checkPoints[std::clamp<int>(lastCheckPointIndex.GetValue() + offset, 0, std::ssize(checkPoints) - 1)].nodeId;
}

bool StreakEventSetting::GetRequireVisualUpdate() const {
    return !GetHasOpenedPopup() || requireVisualUpdate.GetValue() || (HasReachedTop() && !GetHasSeenEventCompleted());
}

// Starts a new event, in which the player climbs a lighthouse by winning levels. Balloons keep them from falling. Each lost level
// costs a balloon, which the configuration calls a strike.
void StreakEventSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    const int balloons = GetOwn(event).GetStrikeCount();
    SetLastSeenFloor(0);
    SetCurrentFloor(0);
    SetLastSeenBalloons(balloons);
    SetBalloonsLeft(balloons);
    lostBalloonsPerFloor.clear();   // all other values were reset at the end of the previous event
    EventSetting::Activate(event, placement, reason);
    refreshStreakEvent();
}

// --- Gifts

// Grants the reward of a floor in the lighthouse, and returns it, so that it can be shown. The player gets each reward only once.
std::optional<Bundle> StreakEventSetting::GrantReward(int floor) {
    const auto checkPoints = GetCheckPoints();
    const auto checkPoint = std::ranges::find(checkPoints, floor, &CheckPoint::nodeId);
    if (checkPoint == checkPoints.end() || IsRewardClaimed(floor)) return {};
    std::optional<Bundle> reward = GetConfiguration().GetBundleById(checkPoint->bundleId);
    if (!reward) return {};
    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::StreakEvent, ItemReceivedReasonGroup::StreakEvent}, *reward);
    claimedRewards[floor].SetValue(true);
    return reward;
}

// Called when the event ends, in which the player climbs a lighthouse. Some floors have a reward, which the event's popup grants.
// If the player hasn't opened the popup since they reached a reward, they get it now.
void StreakEventSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    if (IsConfigurableActive()) GrantRemainingRewards();
    EventSetting::Deactivate(event, placement, reason);
}

// Grants all rewards in the lighthouse that the player has reached, but hasn't received yet. The map shows them later, in one box.
void StreakEventSetting::GrantRemainingRewards() {
    Bundle remainingRewards;
    for (const CheckPoint& checkPoint : GetCheckPoints()) {
        if (checkPoint.nodeId > highestFloor.GetValue()) continue;
        const std::optional<Bundle> reward = GrantReward(checkPoint.nodeId);   // empty if the player already has it
        if (reward) remainingRewards.AddGoods(*reward);
    }
    const GiftType box = IsEventCompleted() ? GiftType::StreakEventFinal : GiftType::StreakEventRegular;
    GetUserProgress().GetLateGifts().ShowLater(remainingRewards, box);
}

// --- Levels

// Returns true if the player can climb or fall in the lighthouse because of this level. Levels that the player has won before don't
// count, unless they belong to a tile set event.
bool StreakEventSetting::IsCounted(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const {
    return dynamic_cast<const Zuzivaz::TileSetLevelContext*>(&context) ||
           GetUserProgress().GetLevel(level.worldLevelIndex).GetWinCount() == 0;
}

// Saves whether the player can lose a balloon in this level. If they close the game during the level, HandleUnfinishedLevel() takes
// the balloon at the next start.
void StreakEventSetting::HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {
    isBalloonAtStake.SetValue(IsActive() && IsCounted(context, level));
}

// Called when a level has ended. If the player has won it, they climb one floor of the lighthouse. Otherwise they lose one of the
// balloons that keep them from falling.
void StreakEventSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context,
                                         const Zuzivaz::LevelData& level) {
    if (!IsCounted(context, level)) return;
    isBalloonAtStake.SetValue(false);   // it was only needed in case the game is closed during the level
    if (!CanClimb()) return;
    const bool hasWon = leaveType == LeaveLevelType::Win;
    if (hasWon) {
        ClimbOneFloor();
        SetHasNewsForMap(true);
    } else {
        LoseBalloon();
    }
    ReportLevel(hasWon);
}

// Called when the game starts. If the player closed the game during a level, this level counts as lost.
void StreakEventSetting::HandleUnfinishedLevel() {
    if (isBalloonAtStake.GetValue()) LoseBalloon();
    isBalloonAtStake.SetValue(false);
}

// In this event, the player climbs a lighthouse by winning levels, and falls by losing several of them. Called when they have won a
// level. Moves them up by one floor. Some floors are checkpoints, which have a reward.
void StreakEventSetting::ClimbOneFloor() {
    if (!CanClimb()) return;
    // The event's popup shows how the player climbs and falls, but only when it opens the next time. If the player has fallen since
    // the last time, the popup needn't show that any more, because they are climbing again.
    const bool hasFallenUnseen = GetShouldFall();
    if (hasFallenUnseen) SkipUnseenFall();
    SetCurrentFloor(std::clamp(GetCurrentFloor() + 1, 0, GetTopFloor()));
    const bool isNewHeight = GetCurrentFloor() > highestFloor.GetValue();   // false if the player was here before they fell
    const bool hasReachedCheckPoint = GetCurrentFloor() >= GetNextCheckPoint();
    if (hasReachedCheckPoint) OnNewCheckPointReached(isNewHeight);
    highestFloor.SetValue(std::max(highestFloor.GetValue(), GetCurrentFloor()));
    isEventCompleted.SetValue(HasReachedTop());
}

// Called if the player has fallen in the lighthouse, and the event's popup hasn't shown that yet. Makes the popup start with the
// present state instead. Balloons keep the player from falling: each lost level costs one of them.
void StreakEventSetting::SkipUnseenFall() {
    SetLastSeenFloor(GetCurrentFloor());
    SetLastSeenBalloons(GetBalloonsLeft());
    SetShouldFall(false);
}

// Called when the player reaches a checkpoint, which is a floor of the lighthouse with a reward. `isNewHeight` is false if they
// were here before, and have fallen since.
void StreakEventSetting::OnNewCheckPointReached(bool isNewHeight) {
    lastCheckPointIndex.SetValue(lastCheckPointIndex.GetValue() + 1);
    AdditionalData entries;
    entries["eventProgression.streakEvent.CheckpointReached"] = AnalyticsDataEntry<int>{lastCheckPointIndex.GetValue()};
    entries["eventProgression.streakEvent.StepsCompleted"] = AnalyticsDataEntry<int>{GetCurrentFloor()};
    ReportProgress(*GetCurrentConfig(), /*placement=*/{}, "StreakEventCheckpointReached", entries);
    if (RefillsAtCheckPoint()) RefillBalloons();   // balloons keep the player from falling

    // Players who fall to the ground reach the same checkpoints again. In other events, players only fall to the last checkpoint,
    // so the next one is always new.
    const bool wasReachedBefore = FallsToGround() && !isNewHeight;
    const bool hasNews = !wasReachedBefore || GetShowRefill();   // a new reward, or new balloons
    requireVisualUpdate.SetValue(hasNews);                       // makes the event's popup open on the map
}

// Gives the player all their balloons back. The event's popup shows this when it opens the next time.
void StreakEventSetting::RefillBalloons() {
    const bool isEarlierRefillUnseen = GetShowRefill();   // then the popup shows both refills as one
    if (!isEarlierRefillUnseen) SetLastSeenBalloons(GetBalloonsLeft());
    SetShowRefill(true);
    SetBalloonsLeft(GetMaxBalloons());
}

// Called when the player has lost a level. In this event, they climb a lighthouse, and balloons keep them from falling. Each lost
// level costs a balloon. After the last one, the player falls, and gets new balloons.
void StreakEventSetting::LoseBalloon() {
    const bool canFall = !GetNoFallBack();   // in some events, lost levels cost nothing
    if (!canFall || !CanClimb()) return;
    SetBalloonsLeft(std::clamp(GetBalloonsLeft() - 1, 0, GetMaxBalloons()));
    if (GetBalloonsLeft() > 0) {
        // The event's popup begins with this number of balloons, and shows how one of them bursts.
        SetLastSeenBalloons(std::min(GetBalloonsLeft() + 1, GetMaxBalloons()));
    } else {
        ResetToLastCheckPoint();
    }
    isBalloonAtStake.SetValue(false);   // otherwise the next start of the game would take another balloon for the same level
    // For analytics. After a fall, the balloon counts for the floor on which the player has landed.
    ++lostBalloonsPerFloor[std::to_string(GetCurrentFloor())];
    lostBalloons.SetValue(lostBalloons.GetValue() + 1);
}

// Called when the player falls in the lighthouse, because they have lost too many levels. They land on the last checkpoint, or on
// the ground if the event is configured like that. They also get new balloons, which keep them from falling again.
void StreakEventSetting::ResetToLastCheckPoint() {
    if (FallsToGround()) lastCheckPointIndex.SetValue(0);   // the first checkpoint is the ground
    SetBalloonsLeft(GetMaxBalloons());
    const int floorBefore = GetCurrentFloor();
    SetLastSeenFloor(floorBefore);
    SetCurrentFloor(GetLastCheckPoint());
    const bool hasFallen = floorBefore != GetCurrentFloor();   // false if the player already was on that floor
    // The event's popup shows the fall when it opens the next time. It begins with `LastSeenFloor` and `LastSeenBalloons`.
    SetShouldFall(hasFallen);
    SetLastSeenBalloons(hasFallen ? 1 : GetMaxBalloons());   // the last balloon bursts before the fall
    requireVisualUpdate.SetValue(hasFallen);                 // makes the popup open on the map
}

// Called when the event's popup has shown all changes. Marks them as seen, so that the popup doesn't show them again.
void StreakEventSetting::MarkChangesAsSeen() {
    SetHasOpenedPopup(true);
    SetShouldFall(false);
    SetShowRefill(false);
    requireVisualUpdate.SetValue(false);
    SetLastSeenFloor(GetCurrentFloor());
    SetLastSeenBalloons(GetBalloonsLeft());
    SetLastSeenHighestFloor(highestFloor.GetValue());
}

// Reports to analytics how high the player is in the lighthouse after a level, and how many balloons they have lost so far. Each
// lost level costs a balloon, which analytics calls a strike.
void StreakEventSetting::ReportLevel(bool hasWon) {
    const std::string prefix = "eventProgression.streakEvent.";
    AdditionalData entries;
    entries[prefix + "Win"] = AnalyticsDataEntry<bool>{hasWon};
    entries[prefix + "StepsCompleted"] = AnalyticsDataEntry<int>{GetCurrentFloor()};
    entries[prefix + "TotalLostStrikes"] = AnalyticsDataEntry<int>{lostBalloons.GetValue()};
    entries[prefix + "LostStrikesPerStep"] =
        AnalyticsDataEntry<std::string>{Extension::JsonExtension::ToText(Engine::ToJson(lostBalloonsPerFloor))};
    ReportProgress(*GetCurrentConfig(), /*placement=*/{}, "StreakEvent", entries);
}

}  // namespace Corvex
