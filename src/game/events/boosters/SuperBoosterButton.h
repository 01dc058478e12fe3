#pragma once

#include "engine/graphics/Image.h"
#include "game/widgets/buttons/AnimatableButton.h"

namespace Engine {
class Button;
}

namespace Corvex {

// The super booster on the map: it fills up with wins, and shows how much time is left.
class SuperBoosterButton : public AnimatableButton {
public:
    static const Engine::Handle<SuperBoosterButton>& GetInstance() { return instance; }   // none without a map

    void UpdateUI();
    void Hide() { look->SetActive(false); }
    void OnPressed();

    void AnimateButtonWithRewards() override;
    void AnimateButtonNoRewardsWon() override;
    void AnimateButtonRewardsSkip(int numRewardsWon) override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    static inline Engine::Handle<SuperBoosterButton> instance;

    Engine::Handle<Engine::SceneObject> look;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Image> fillImage, backImage;
    Engine::Handle<Engine::Text> timeText;
};

}  // namespace Corvex
