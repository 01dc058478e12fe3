#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "game/config/records/Bundle.h"
#include "game/popups/rewards/RewardFlyObject.h"
#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex {

// A wedge of a wheel with its prize. On the inner wheel, the prize is a multiplier for the outer wheel's prize.
class SpinWheelWedgeBG : public Engine::Component {
public:
    void ShowPrize(const std::optional<Bundle>& bundle, std::optional<float> factor);
    void SetWedge(const Engine::SpriteRef& sprite) { background->SetSprite(sprite); }
    void SetWidth(float width);   // relative to the width of the wedge's picture

    // Creates a highlighted copy on top of all wedges. The caller has to destroy it.
    SpinWheelWedgeBG& ShowHighlight(bool isJackpot);
    void UpdateAmount(const Bundle& bundle);
    void FadeOutReward() { animator->Play("SWRewardDispear"); }
    void FlyAwayReward() { animator->Play("SWRewardFly"); }
    Engine::Vector3 GetRewardPlace() const { return reward->GetTransform().GetPosition(); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Image> background;
    Engine::Handle<Engine::CanvasGroup> highlight;
    Engine::Handle<Engine::SceneObject> shade;             // darkens all other wedges
    Engine::Handle<Engine::SceneObject> rays, particles;   // only visible if the jackpot has won
    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<RewardItemCreator> reward;
    Engine::Handle<RewardMultiplier> multiplier;   // shown instead of `reward` on an inner wheel
};

}  // namespace Corvex
