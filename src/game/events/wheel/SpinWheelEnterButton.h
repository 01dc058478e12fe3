#pragma once

#include "engine/text/Text.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

// The map's button for the daily wheel. It is hidden when the player has used the free spin and the golden spin. When the player
// has collected enough stars for the free spin, a reward flies to the button.
class SpinWheelEnterButton : public RewardedButton {
public:
    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::DailySpin; }
    int TakeNewRewardCount(const ProgressStruct& progress) const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { AnimateButtonNoRewardsWon(); }
    void OnUpdate() override;

private:
    void UpdateSpinState();

    Engine::Handle<Engine::SceneObject> spinWheelActiveButton, spinWheelActiveButtonGolden;   // the button's picture for each wheel
    // Visible if the free spin is available, or if the player has already paid for the golden spin.
    Engine::Handle<Engine::SceneObject> spinWheelIndicator;
    Engine::Handle<Engine::Text> timerText;                                                   // time until the next day

    // True if the reward for the current free spin has already flown to the button.
    mutable bool wasFreeSpinAnnounced = false;
};

}  // namespace Corvex
