#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/config/records/Bundle.h"
#include "game/events/tasks/Challenge.h"
#include "game/foundation/settings/Setting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {
struct DynamicChallenge;
}

namespace Corvex::AnalyticsDataDispatching {
struct AnalyticsChallengeData;
}

namespace Corvex::Zuzivaz {

// The three daily tasks. They are replaced at 3 a.m. on the device's clock, except for completed tasks whose reward the player
// hasn't claimed yet.
class Challenges : public Engine::Component {
public:
    static inline bool blockDailyChallengeProgress = false;   // true in early levels, up to the one that unlocks the tasks

    std::vector<std::shared_ptr<Challenge>> dailyChallenges;
    Engine::Event<> dailyChallengesChanged;
    Engine::Event<> onProgressBySpending;   // the player has made progress by spending gold or boosters

    void IncreaseProgress(ChallengeType type, int amount);
    void IncreaseSpinWheelStars(int amount);
    void ApplyDailyChallengeProgress();
    void TrackDailyChallengeProgresses() const;

    // Replaces tasks that are over. If isDayOver is true, that applies to all current tasks. Completed tasks stay until the player
    // has claimed their reward.
    void UpdateDailyChallenges(bool isDayOver);

    bool HasStartedDailies() const { return startedDailies; }
    bool HasDailyChallenges() const;                     // false if the configuration has no daily tasks
    int GetClaimableDailyChallengeCount() const;
    std::optional<Bundle> Claim(Challenge& challenge);   // grants and returns the reward; empty if the player can't claim it

    // The level that unlocks the daily tasks. If the configuration doesn't set one, it is the lowest level that any task requires.
    static WorldLevelIndex GetMinLevel();
    static int GetMinDailyChallengesAbsLevelIndex();   // GetMinLevel() as a number across all cities
    static bool IsMinDailyChallengesLevelReached();

    static AnalyticsDataDispatching::AnalyticsChallengeData ToRecord(const Challenge& challenge);

protected:
    void OnStart() override { StartRoutine(BeginWhenPlayerIsLoaded()); }
    void OnUpdate() override;
    void OnFocus(bool hasFocus) override;

private:
    Engine::Routine BeginWhenPlayerIsLoaded();
    void OnMaxLevelChanged(Setting<>&);
    void ActivateTimedEvents();
    void StartOrRenewTasks();
    void OnServerProgressApplied();
    void ReplaceTask(int difficulty);
    std::vector<const DynamicChallenge*> FindPossibleTasks(int difficulty) const;
    void CountSpentGoods();
    void CountSpent(ChallengeType type, int& lastAmount, int amount);

    bool isPlayerLoaded = false, startedDailies = false;
    int lastGold = 0, lastBoosters = 0, lastPowerUps = 0;   // last known amounts, to notice when the player spends something
};

}  // namespace Corvex::Zuzivaz
