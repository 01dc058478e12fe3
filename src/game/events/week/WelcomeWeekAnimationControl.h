#pragma once

#include <vector>

#include "engine/animation/Animator.h"
#include "engine/animation/Curve.h"
#include "engine/graphics/Image.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/rewards/RewardItemCreator.h"
#include "game/widgets/motion/BezierCurveAnimation.h"

namespace Corvex::Zuzivaz {

// A day of the week of gifts: a float with its number, and on the day itself with its gift.
class ColorMarker : public Engine::Component {
public:
    void Play(std::string_view state) { animator->Play(state); }
    void ShowGift(const Bundle& gift);
    Engine::Transform& GetGiftPlace() const { return itemCreator->GetTransform(); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<RewardItemCreator> itemCreator;
    Engine::Handle<Engine::Animator> animator;
};

// The way of the week of gifts: seven floats on a curve, and lights between them that go on as far as the player has come. It
// ends at the boat with the final gift.
class WelcomeWeekAnimationControl : public Engine::Component {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    CommandEnumerator PlayMarkerAnimation(Bundle gift);   // from where the player was to today's float, which opens
    CommandEnumerator PlayFinalAnimation();               // from the last float to the boat
    ColorMarker& GetMarker(int day) const { return *pathMarkers.at(day); }
    const Engine::Handle<Engine::SceneObject>& GetFinalRewardBox() const { return finalRewardBox; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    CommandEnumerator PlayPathAnimation(int from);   // to the next float
    void LightUpTo(float share);

    Engine::Handle<BezierCurve> path;                // its points are the floats and the boat
    Engine::Handle<BezierCurveAnimation> colorTrail;
    std::vector<Engine::Handle<ColorMarker>> pathMarkers;
    Engine::Handle<Engine::Image> light;             // of which there are copies all along the way
    Engine::SpriteRef litLight;
    Engine::Handle<Engine::SceneObject> finalRewardBox;
    Engine::Handle<Engine::Animator> finalRewardAnimator;
    Engine::Curve speedCurve;                        // progress over the time of a stretch
    float moveForwardDuration = 0.4f;

    struct Light {
        float share;                                 // of the way
        Engine::Handle<Engine::Image> picture;
    };
    std::vector<Light> lights;
};

}  // namespace Corvex::Zuzivaz
