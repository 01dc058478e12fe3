#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

// The button of the city pass on the map. It shows the progress towards the next
// stage, and how many rewards the player can claim.
class BattlePassEnterButton : public RewardedButton {
public:
    static const Engine::Handle<BattlePassEnterButton>& GetInstance() { return instance; }   // null if there is no level map

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::BattlePass; }
    int TakeNewRewardCount(const ProgressStruct& progress) const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { AnimateButtonNoRewardsWon(); }
    void OnUpdate() override;

private:
    void UpdateUI();

    static inline Engine::Handle<BattlePassEnterButton> instance;

    Engine::Handle<Engine::Text> buttonText, numberText;   // the time that is left, and the number of rewards
    Engine::Handle<Engine::Image> fillImg;
};

}  // namespace Corvex
