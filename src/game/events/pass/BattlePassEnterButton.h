#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

// The pass on the map: how far the next stage is, and how many rewards wait.
class BattlePassEnterButton : public RewardedButton {
public:
    static const Engine::Handle<BattlePassEnterButton>& GetInstance() { return instance; }   // none without a map

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::BattlePass; }
    int CountRewards(const ProgressStruct& progress) const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { AnimateButtonNoRewardsWon(); }
    void OnUpdate() override;

private:
    void UpdateUI();

    static inline Engine::Handle<BattlePassEnterButton> instance;

    Engine::Handle<Engine::Text> buttonText, numberText;   // the second on a badge
    Engine::Handle<Engine::Image> fillImg;
};

}  // namespace Corvex
