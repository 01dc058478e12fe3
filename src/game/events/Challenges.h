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

// The three tasks of the day. New ones come at three in the night, by the device's clock; a task that was reached before waits
// until it is claimed.
class Challenges : public Engine::Component {
public:
    static inline bool blockDailyChallengeProgress = false;   // while an old level is played again

    std::vector<std::shared_ptr<Challenge>> dailyChallenges;
    Engine::Event<> dailyChallengesChanged;
    Engine::Event<> needsRefresh;                             // something that was spent has counted

    void IncreaseProgress(ChallengeType type, int amount);
    void IncreaseSpinWheelStars(int amount);
    void ApplyDailyChallengeProgress();
    void TrackDailyChallengeProgresses() const;
    void UpdateDailyChallenges(bool depleted);                // draws new ones where they are due

    bool IsStartedDailies() const { return startedDailies; }
    bool HasDailyChallenges() const;                          // the configuration may have none
    int GetClaimableDailyChallengeCount() const;
    std::optional<Bundle> Claim(Challenge& challenge);        // gives its reward; none if there is nothing to give, or to claim

    // Where the tasks begin: at the easiest of them, unless an experiment says otherwise.
    static WorldLevelIndex GetMinLevel();
    static int GetMinDailyChallengesAbsLevelIndex();          // the same, counted over all cities
    static bool IsMinDailyChallengesLevelReached();

    static AnalyticsDataDispatching::AnalyticsChallengeData ToRecord(const Challenge& challenge);

protected:
    void OnStart() override { StartRoutine(BeginOncePlayerIsLoaded()); }
    void OnUpdate() override;
    void OnFocus(bool hasFocus) override;

private:
    Engine::Routine BeginOncePlayerIsLoaded();
    void OnMaxLevelChanged(Setting<>&);
    Engine::Routine BeginAfterLevel();
    void ActivateTimedEvents();
    void CheckTimer();
    void OnServerProgressApplied();
    void Draw(int slot);
    void CountSpent(ChallengeType type, int& lastSeen, int now);

    bool isPlayerLoaded = false, startedDailies = false;
    int gold = 0, boosters = 0, powerUps = 0;   // as last seen
};

}  // namespace Corvex::Zuzivaz
