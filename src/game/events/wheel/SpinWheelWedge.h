#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "game/config/records/Bundle.h"
#include "game/popups/rewards/RewardFlyObject.h"
#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex {

// A wedge of a wheel with what it brings: a good, or how often one wins what the other wheel shows.
class SpinWheelWedgeBG : public Engine::Component {
public:
    void ShowPrize(const std::optional<Bundle>& bundle, std::optional<float> factor);
    void SetWedge(const Engine::SpriteRef& sprite) { background->SetSprite(sprite); }
    void SetWidth(float width);   // a share of the picture's own

    SpinWheelWedgeBG& ShowHighlight(bool isJackpot);   // a copy that shines over all others, and is the caller's
    void UpdateAmount(const Bundle& bundle);           // of what is seen of it
    void FadeOutReward() { animator->Play("SWRewardDispear"); }
    void FlyAwayReward() { animator->Play("SWRewardFly"); }
    Engine::Vector3 GetRewardPlace() const { return reward->GetTransform().GetPosition(); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Image> background;
    Engine::Handle<Engine::CanvasGroup> highlight;
    Engine::Handle<Engine::SceneObject> shade;             // over all others
    Engine::Handle<Engine::SceneObject> rays, particles;   // of the jackpot
    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<RewardItemCreator> reward;
    Engine::Handle<RewardMultiplier> multiplier;   // in place of it
};

}  // namespace Corvex
