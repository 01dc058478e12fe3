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

// A lighthouse that the player climbs by winning levels. A loss costs a strike, a balloon; with the last one he falls back to
// the checkpoint that he reached last, or to the ground.
//
// The popup shows later what has happened. So beside each value stands the one that it showed last, and both are saved.
class StreakEventSetting : public EventSettingOf<StreakEvent> {
public:
    using CheckPoint = StreakEvent::CheckPoint;

    static constexpr int strikeToLose = -1;   // what the level-lost screen shows

    explicit StreakEventSetting(UserProgress& progress);

    bool IsActive() const;
    int GetNodesCount() const;
    int GetStrikesCount() const;
    bool GetFallBackToStart() const;
    bool GetRefillAtCheckPoint() const;
    bool GetNoFallBack() const;               // losses cost nothing
    bool CanClimb() const { return IsActive() && GetCurrentNode() < GetNodesCount(); }   // whose top may be lower by now
    bool GetReachedFinalNode() const { return GetNodesCount() > 0 && GetCurrentNode() == GetNodesCount(); }
    std::vector<CheckPoint> GetCheckPoints() const;   // the ground first, the top last
    int GetLastCheckPoint() const { return GetCheckPointNode(0); }
    int GetNextCheckPoint() const { return GetCheckPointNode(1); }
    bool GetRequireVisualUpdate() const;

    void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleUnfinishedLevel() override;
    void IncreaseCurrentNode();
    void RemoveStrike();

    void SyncProgress();                              // the popup has shown it all
    std::optional<Bundle> GrantReward(int nodeId);    // what the floor has, once
    bool IsRewardClaimed(int nodeId) { return claimedRewards.Has(nodeId) && claimedRewards[nodeId].GetValue(); }
    void RefreshEvent() { refreshStreakEvent(); }

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void GoOn(const CorvexConfigurable& event) override;

    PROPERTY(int, CurrentNode, currentNode)
    PROPERTY(int, LastSeenNode, lastSeenNode)
    PROPERTY(int, CurrentStrike, currentStrike)
    PROPERTY(int, LastSeenStrike, lastSeenStrike)
    PROPERTY(int, LastSeenMaxReachedNode, lastSeenMaxReachedNode)
    PROPERTY(bool, ShouldFall, shouldFall)
    PROPERTY(bool, ShowRefill, showRefill)
    PROPERTY(bool, HasSeenEvent, hasSeenEvent)
    PROPERTY(bool, HasSeenEventCompleted, hasSeenEventCompleted)
    PROPERTY(bool, Interacted, interacted)
    PROPERTY(bool, ShowMenuProgress, showMenuProgress)
    bool IsEventCompleted() const { return isEventCompleted.GetValue(); }

    Engine::Event<> refreshStreakEvent;
    bool withInStreakEventPU = false;

private:
    bool IsCounted(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const;
    int GetCheckPointNode(int offset) const;   // from the last that was reached
    std::optional<Bundle> FindReward(int nodeId) const;
    void OnNewCheckPointReached();
    void ResetToLastCheckPoint();
    void Report(bool hasWon);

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
    Setting<bool> tempStreakEventLose{"tempStreakEventLose", false};
    Setting<bool> interacted{"interacted", false};
    SettingsDict<Setting<bool>> claimedRewards{"claimedRewards"};
    JsonSetting<std::map<int, Bundle>> reachedRewards{"reachedRewards", {}};   // the calendar may forget them before he comes back
    Setting<bool> showMenuProgress{"showMenuProgress", false};
    Setting<int> lostStrikesCount{"lostStrikesCount", 0};
    std::map<std::string, int> lostStrikesPerStep;   // for analytics
};
extern template class JsonSetting<std::map<int, Bundle>>;

}  // namespace Corvex
