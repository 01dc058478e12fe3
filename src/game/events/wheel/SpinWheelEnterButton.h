#pragma once

#include "engine/text/Text.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

// The day's wheel on the map, until both of its turns are taken. A reward flies to it once the stars for a turn are there.
class SpinWheelEnterButton : public RewardedButton {
public:
    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::DailySpin; }
    int CountRewards(const ProgressStruct& progress) const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { AnimateButtonNoRewardsWon(); }
    void OnUpdate() override;

private:
    void UpdateSpinState();

    Engine::Handle<Engine::SceneObject> spinWheelActiveButton, spinWheelActiveButtonGolden;   // its two looks
    Engine::Handle<Engine::SceneObject> spinWheelIndicator;                                   // the first turn waits
    Engine::Handle<Engine::Text> timerText;                                                   // until the next day

    mutable bool luckyWheelUnlocked = false;                                                  // and the player was told
};

}  // namespace Corvex
