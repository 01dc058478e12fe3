#pragma once

#include <optional>
#include <string>

#include "engine/core/Event.h"
#include "game/config/records/Bundle.h"
#include "game/state/liveops/EventSetting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// A dog waits at a level ahead of the player. Players who reach it before the event ends get its gift. Then the next dog
// appears. The dog's level is chosen at random, and isn't synced with other devices.
class DogChallengeSetting : public EventSettingOf<DogChallenge> {
public:
    explicit DogChallengeSetting(UserProgress& progress);

    Engine::Event<> dogChallengeChanged;   // a dog has appeared or disappeared

    bool IsPlaced() const;
    WorldLevelIndex GetLevel() const { return {worldIndex.GetValue(), levelIndex.GetValue()}; }
    void SetLevel(WorldLevelIndex level);
    bool IsReached() const;
    PROPERTY(bool, Rewarded, rewarded)
    std::string GetRewardBundleId() const;   // still available if the event is missing from the calendar
    std::optional<Bundle> GrantReward();     // empty if there is nothing to grant now

    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    bool CheckIfDue(const CorvexConfigurable& event) override;
    bool CanDisableConfigurable(const CorvexConfigurable& event) const override;

private:
    int GetAbsoluteDistance() const;         // number of levels that the player still has to win
    void ReportPlacement() const;

    Setting<int> worldIndex{"worldIndex", 0}, levelIndex{"levelIndex", 0};
    Setting<int> distance{"distance", 0};    // random distance from the furthest level, in levels
    Setting<bool> rewarded{"rewarded", false};
    Setting<std::string> cachedBundleId{"cachedBundleId", ""};
};

}  // namespace Corvex
