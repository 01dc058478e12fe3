#pragma once

#include "engine/graphics/Image.h"
#include "game/events/EventButton.h"

namespace Corvex {

// The button of the super booster event on the map. Its picture fills up with each win.
class SuperBoosterButton : public EventButton {
public:
    static const Engine::Handle<SuperBoosterButton>& GetInstance() { return instance; }   // null if there is no level map

    void UpdateUI() override;

    MainScreenRewardType GetRewardType() const override;
    int TakeNewRewardCount(const ProgressStruct& progress) const override;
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
