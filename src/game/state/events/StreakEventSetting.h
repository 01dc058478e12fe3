#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/JsonSetting.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// A lighthouse that the player climbs by winning levels. A lost level costs a strike, which is shown as a balloon. After
// the last strike, the player falls back to the last checkpoint, or to the ground.
//
// The event's popup animates all changes when it opens the next time. So the values that it has last shown are saved, too:
// `lastSeenNode` and so on.
class StreakEventSetting : public EventSettingOf<StreakEvent> {
public:
    using CheckPoint = StreakEvent::CheckPoint;

    static constexpr int strikeToLose = -1;   // the number that is shown for a lost strike

    explicit StreakEventSetting(UserProgress& progress);

    bool IsActive() const;
    int GetNodesCount() const;
    int GetMaxBalloons() const;
    bool GetFallBackToStart() const;
    bool GetRefillAtCheckPoint() const;
    bool GetNoFallBack() const;               // true if lost levels have no effect
    // CanClimb() and GetReachedFinalNode() return false if the configuration now has fewer floors than the player has climbed.
    bool CanClimb() const { return IsActive() && GetCurrentNode() < GetNodesCount(); }
    bool GetReachedFinalNode() const { return GetNodesCount() > 0 && GetCurrentNode() == GetNodesCount(); }
    std::vector<CheckPoint> GetCheckPoints() const;   // from the ground to the top
    int GetLastCheckPoint() const { return GetCheckPointNode(0); }
    int GetNextCheckPoint() const { return GetCheckPointNode(1); }
    bool GetRequireVisualUpdate() const;

    void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleUnfinishedLevel() override;
    void IncreaseCurrentNode();
    void LoseBalloon();

    void MarkChangesAsSeen();                         // call this when the popup has shown all changes
    std::optional<Bundle> GrantReward(int nodeId);    // returns the floor's reward; empty if there is none, or the player has it
    bool IsRewardClaimed(int nodeId) { return claimedRewards.Has(nodeId) && claimedRewards[nodeId].GetValue(); }
    void RefreshEvent() { refreshStreakEvent(); }

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void ResumeRun(const CorvexConfigurable& event) override;

    PROPERTY(int, CurrentNode, currentNode)       // the player's floor in the lighthouse; 0 is the ground
    PROPERTY(int, LastSeenNode, lastSeenNode)
    PROPERTY(int, BalloonsLeft, currentStrike)    // number of balloons that are left
    PROPERTY(int, LastSeenBalloons, lastSeenStrike)
    PROPERTY(int, LastSeenMaxReachedNode, lastSeenMaxReachedNode)
    PROPERTY(bool, ShouldFall, shouldFall)        // true if the popup still has to show how the player falls
    PROPERTY(bool, ShowRefill, showRefill)        // true if the popup still has to show new balloons
    PROPERTY(bool, HasSeenEvent, hasSeenEvent)
    PROPERTY(bool, HasSeenEventCompleted, hasSeenEventCompleted)
    PROPERTY(bool, HasSeenIntro, interacted)      // true if the player has closed the introduction
    PROPERTY(bool, HasNewsForMap, showMenuProgress)   // true if the button on the map has to announce progress
    bool IsEventCompleted() const { return isEventCompleted.GetValue(); }

    Engine::Event<> refreshStreakEvent;
    bool withInStreakEventPU = false;   // true while the event's popup is open

private:
    bool IsCounted(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const;
    int GetCheckPointNode(int offset) const;   // offset 0: the last checkpoint that the player has reached; 1: the next one
    std::optional<Bundle> FindReward(int nodeId) const;
    void OnNewCheckPointReached();
    void ResetToLastCheckPoint();
    void ReportLevel(bool hasWon);

    Setting<int> currentNode{"currentNode", 0};
    Setting<int> lastSeenNode{"lastSeenNode", 0};
    Setting<int> currentStrike{"currentStrike", 0};
    Setting<int> lastSeenStrike{"lastSeenStrike", 0};
    Setting<int> maxReachedNode{"maxReachedNode", 0};
    Setting<int> lastCheckPointIndex{"lastCheckPointIndex", 0};
    Setting<int> lastSeenMaxReachedNode{"lastSeenMaxReachedNode", 0};
    Setting<bool> shouldFall{"shouldFall", false};
    Setting<bool> showRefill{"showRefill", false};
    Setting<bool> hasSeenEvent{"hasSeenEvent", false};
    Setting<bool> isEventCompleted{"isEventCompleted", false};
    Setting<bool> requireVisualUpdate{"requireVisualUpdate", false};
    Setting<bool> hasSeenEventCompleted{"hasSeenEventCompleted", false};
    Setting<bool> isStrikeAtStake{"tempStreakEventLose", false};
    Setting<bool> interacted{"interacted", false};
    SettingsDict<Setting<bool>> claimedRewards{"claimedRewards"};
    // Copies of the rewards that the player has reached. The event may disappear from the calendar before they are granted.
    JsonSetting<std::map<int, Bundle>> reachedRewards{"reachedRewards", {}};
    Setting<bool> showMenuProgress{"showMenuProgress", false};
    Setting<int> lostStrikesCount{"lostStrikesCount", 0};
    std::map<std::string, int> lostStrikesPerStep;   // by floor, for analytics
};
extern template class JsonSetting<std::map<int, Bundle>>;

}  // namespace Corvex
