#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// A lighthouse that the player climbs by winning levels. A lost level costs a balloon, which the configuration calls a strike.
// After the last balloon, the player falls back to the last checkpoint, or to the ground.
//
// The event's popup animates all changes when it opens the next time. So the values that it has last shown are saved, too:
// `lastSeenFloor` and so on.
class StreakEventSetting : public EventSettingOf<StreakEvent> {
public:
    using CheckPoint = StreakEvent::CheckPoint;

    static constexpr int strikeToLose = -1;   // the number that is shown for a lost balloon

    explicit StreakEventSetting(UserProgress& progress);

    bool IsActive() const;
    int GetTopFloor() const;
    int GetMaxBalloons() const;
    bool FallsToGround() const;
    bool RefillsAtCheckPoint() const;
    bool GetNoFallBack() const;               // true if lost levels cost no balloons, so the player never falls
    // CanClimb() and HasReachedTop() return false if the configuration now has fewer floors than the player has climbed.
    bool CanClimb() const { return IsActive() && GetCurrentFloor() < GetTopFloor(); }
    bool HasReachedTop() const { return GetTopFloor() > 0 && GetCurrentFloor() == GetTopFloor(); }
    std::vector<CheckPoint> GetCheckPoints() const;   // from the ground to the top
    int GetLastCheckPoint() const { return GetCheckPointFloor(0); }
    int GetNextCheckPoint() const { return GetCheckPointFloor(1); }
    bool GetRequireVisualUpdate() const;

    void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleUnfinishedLevel() override;
    void ClimbOneFloor();
    void LoseBalloon();

    void MarkChangesAsSeen();                         // call this when the popup has shown all changes
    std::optional<Bundle> GrantReward(int floor);     // returns the floor's reward; empty if there is none, or the player has it
    bool IsRewardClaimed(int floor) { return claimedRewards.Has(floor) && claimedRewards[floor].GetValue(); }
    void RefreshEvent() { refreshStreakEvent(); }

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;

    // The player climbs a lighthouse by winning levels. Each lost level costs a balloon, and after the last one, the player falls.
    // The event's popup shows the lighthouse. Its animation begins with the `LastSeen…` values, and ends with the current ones.
    PROPERTY(int, CurrentFloor, currentFloor)                      // the player's floor; 0 is the ground
    PROPERTY(int, LastSeenFloor, lastSeenFloor)
    PROPERTY(int, BalloonsLeft, balloonsLeft)
    PROPERTY(int, LastSeenBalloons, lastSeenBalloons)
    PROPERTY(int, LastSeenHighestFloor, lastSeenHighestFloor)      // the player's highest floor so far, even if they have fallen
    PROPERTY(bool, ShouldFall, shouldFall)                         // true if the popup still has to show how the player falls
    PROPERTY(bool, ShowRefill, showRefill)                         // true if the popup still has to show new balloons
    PROPERTY(bool, HasOpenedPopup, hasOpenedPopup)
    PROPERTY(bool, HasSeenEventCompleted, hasSeenEventCompleted)   // true if the popup has shown that the player is at the top
    PROPERTY(bool, HasSeenIntro, hasSeenIntro)                     // true if the player has closed the announcement of the event
    PROPERTY(bool, HasNewsForMap, hasNewsForMap)                   // true if the button on the map has to announce progress
    bool IsEventCompleted() const { return isEventCompleted.GetValue(); }   // true if the player has reached the top

    Engine::Event<> refreshStreakEvent;
    bool isPopupOpen = false;   // true while the event's popup is open

private:
    bool IsCounted(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const;
    int GetCheckPointFloor(int offset) const;   // offset 0: the last checkpoint that the player has reached; 1: the next one
    void GrantRemainingRewards();
    void OnNewCheckPointReached(bool isNewHeight);
    void SkipUnseenFall();
    void RefillBalloons();
    void ResetToLastCheckPoint();
    void ReportLevel(bool hasWon);

    Setting<int> currentFloor{"currentNode", 0};
    Setting<int> lastSeenFloor{"lastSeenNode", 0};
    Setting<int> balloonsLeft{"currentStrike", 0};
    Setting<int> lastSeenBalloons{"lastSeenStrike", 0};
    Setting<int> highestFloor{"maxReachedNode", 0};
    Setting<int> lastCheckPointIndex{"lastCheckPointIndex", 0};
    Setting<int> lastSeenHighestFloor{"lastSeenMaxReachedNode", 0};
    Setting<bool> shouldFall{"shouldFall", false};
    Setting<bool> showRefill{"showRefill", false};
    Setting<bool> hasOpenedPopup{"hasSeenEvent", false};
    Setting<bool> isEventCompleted{"isEventCompleted", false};
    Setting<bool> requireVisualUpdate{"requireVisualUpdate", false};
    Setting<bool> hasSeenEventCompleted{"hasSeenEventCompleted", false};
    Setting<bool> isBalloonAtStake{"tempStreakEventLose", false};
    Setting<bool> hasSeenIntro{"interacted", false};
    SettingsDict<Setting<bool>> claimedRewards{"claimedRewards"};
    Setting<bool> hasNewsForMap{"showMenuProgress", false};
    Setting<int> lostBalloons{"lostStrikesCount", 0};
    std::map<std::string, int> lostBalloonsPerFloor;   // for analytics
};

}  // namespace Corvex
