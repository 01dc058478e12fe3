#pragma once

#include <optional>
#include <string>

#include "engine/core/Event.h"
#include "game/config/records/Bundle.h"
#include "game/state/liveops/EventSetting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// A dog waits on a level some way ahead. Who gets there before the event is over is given its gift, and the next dog waits.
// Where it stands is drawn on this device, and stays here.
class DogChallengeSetting : public EventSettingOf<DogChallenge> {
public:
    explicit DogChallengeSetting(UserProgress& progress);

    Engine::Event<> dogChallengeChanged;   // it has come or gone

    bool IsPlaced() const;
    WorldLevelIndex GetLevel() const { return {worldIndex.GetValue(), levelIndex.GetValue()}; }
    void SetLevel(WorldLevelIndex level);
    bool IsReached() const;
    PROPERTY(bool, Rewarded, rewarded)
    std::string GetRewardBundleId() const;   // also when its record has gone meanwhile
    std::optional<Bundle> GrantReward();     // once, to whom has come to it

    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void GoOn(const CorvexConfigurable& event) override;
    bool CanShowConfigurable(const CorvexConfigurable& event) override;
    bool CanDisableConfigurable(const CorvexConfigurable& event) const override;

private:
    int GetAbsoluteDistance() const;         // levels that the player still has to win
    void FirePlaced() const;

    Setting<int> worldIndex{"worldIndex", 0}, levelIndex{"levelIndex", 0};
    Setting<int> distance{"distance", 0};    // as drawn
    Setting<bool> rewarded{"rewarded", false};
    Setting<std::string> cachedBundleId{"cachedBundleId", ""};
};

}  // namespace Corvex
