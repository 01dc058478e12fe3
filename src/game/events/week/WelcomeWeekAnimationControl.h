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

// A lantern with the number of its day. Today's lantern also shows the daily gift.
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

// The path through the seven days with daily gifts. There is a lantern for each day, and at the end a boat with the
// final gift. The lights along the path are on as far as the player has come.
class WelcomeWeekAnimationControl : public Engine::Component {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    CommandEnumerator PlayMarkerAnimation(Bundle gift);   // moves the light to today's lantern, which then opens
    CommandEnumerator PlayFinalAnimation();               // moves the light from the last lantern to the boat
    ColorMarker& GetLantern(int day) const { return *pathMarkers.at(day); }
    const Engine::Handle<Engine::SceneObject>& GetFinalRewardBox() const { return finalRewardBox; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    CommandEnumerator MoveLightToNextDay(int day);
    void LightUpTo(float share);

    Engine::Handle<BezierCurve> path;      // has a point for each lantern, and one for the boat
    Engine::Handle<BezierCurveAnimation> colorTrail;
    std::vector<Engine::Handle<ColorMarker>> pathMarkers;
    Engine::Handle<Engine::Image> light;   // template for the lights along the path
    Engine::SpriteRef litLight;
    Engine::Handle<Engine::SceneObject> finalRewardBox;
    Engine::Handle<Engine::Animator> finalRewardAnimator;
    Engine::Curve speedCurve;              // progress from one lantern to the next, over time
    float moveForwardDuration = 0.4f;

    struct Light {
        float share;   // position on the path, from 0 to 1
        Engine::Handle<Engine::Image> picture;
    };
    std::vector<Light> lights;
};

}  // namespace Corvex::Zuzivaz
