#pragma once

#include "engine/graphics/Image.h"
#include "game/events/EventButton.h"

namespace Corvex {

// The super booster on the map: it fills up with wins.
class SuperBoosterButton : public EventButton {
public:
    static const Engine::Handle<SuperBoosterButton>& GetInstance() { return instance; }   // none without a map

    void UpdateUI() override;

    MainScreenRewardType GetRewardType() const override;
    int CountRewards(const ProgressStruct& progress) const override;
    void AnimateButtonWithRewards() override;
    void AnimateButtonNoRewardsWon() override;
    void AnimateButtonRewardsSkip(int numRewardsWon) override;

    void Describe(Engine::Fields& fields) override;

protected:
    EventSetting& GetSetting() const override;
    bool IsAvailable() const override;
    void OnCreate() override;
    void OnPressed() override;
    void OnTimeOver() override;

private:
    static inline Engine::Handle<SuperBoosterButton> instance;

    Engine::Handle<Engine::Image> fillImage, backImage;
};

}  // namespace Corvex
