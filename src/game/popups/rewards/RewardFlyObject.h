#pragma once

#include <functional>

#include "engine/animation/Animator.h"
#include "engine/animation/Curve.h"
#include "engine/graphics/Particles.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/rewards/ItemAmountText.h"
#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex {

// An icon that flies from the place where a reward was won to its counter. It swings back a little before each
// movement. When it has arrived, it disappears, but its trail stays visible for another second.
class RewardFlyObject : public Engine::Component {
public:
    using Action = std::function<void(RewardFlyObject&)>;
    using Vector3 = Engine::Vector3;

    // Flies to midPos, pauses there for waitInterval seconds, and then flies to the target. Speeds are in world units per second.
    struct Flight {
        Vector3 midPos = {0, 0, 0};
        float speedToMid = 7, speedToObject = 7;
        double waitInterval = 0;
        Action onArriveMid, afterAnimation;
    };
    void FlyToObject(Engine::Handle<Engine::SceneObject> target, Flight flight);
    void FlyToMidpoint(Vector3 midPos, float speedToMid, Action onArriveMid);   // stays at midPos
    void FlyToTarget(Engine::Handle<Engine::SceneObject> target, float speedToObject, Action afterAnimation);

    // FlyTo() moves the icon to the target of each leg, one after another, without swinging back.
    struct Leg {
        Vector3 target;
        float speed;
    };
    void FlyTo(std::vector<Leg> legs, double waitInterval, Action afterAnimation);

    void PlayBounceAnimation() { animator->Play("RewardFlyBounce"); }

    const Engine::Handle<RewardItemCreator>& GetItemCreator() const { return itemCreator; }
    GoodType GetGoodType() const { return itemCreator->GetGoodType(); }
    void PlayIncreaseParticles() {
        if (increaseParticle) increaseParticle->Play();
    }
    void StopParticles() {
        if (particle) particle->Stop();
    }

    // Data for PopupRewardsFly, which creates the icons. The icon itself doesn't use it.
    struct Info {
        int iconCount = 0;                                    // number of icons that show the same good
        Engine::Handle<Engine::SceneObject> finalTarget;
        bool isToCounter = true;                              // finalTarget is a counter at the top of the screen
    };
    Info info;
    bool hideAfterMid = false;                                // set this before the flight starts
    int shownAmount = 0;                                      // the whole amount for one icon of each good, 0 for the others
    bool hasAdditionalGold = false;                           // gold to which more gold is added before it flies on
    Engine::Handle<ItemAmountText> amountText;                // the amount next to the icon; may be null

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    CommandEnumerator SwingTo(Vector3 targetPosition, float speed);
    CommandEnumerator SwingToTarget(Engine::Handle<Engine::SceneObject> target, float speed);
    CommandEnumerator FlyThrough(std::vector<Leg> legs, double waitInterval, Action afterAnimation);
    CommandLibrary::CommandDelegate MoveByCurve(Vector3 target, double duration);
    CommandLibrary::CommandDelegate ChangeSizeOnLastLeg(double duration);
    CommandLibrary::CommandDelegate ScaleByCurve(double duration);
    void Hide();
    void Arrive(const Action& afterAnimation);

    Engine::Handle<RewardItemCreator> itemCreator;
    Engine::Curve flyPositionCurve;                           // position during each leg
    Engine::Curve lastMoveScaleCurve;                         // size during the last leg
    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<Engine::ParticleEmitter> particle, increaseParticle;
    Engine::Handle<Engine::SceneObject> rewardHolder;         // contains everything visible except the trail
    bool usingCurveAnimation = false;                         // if true, lastMoveScaleCurve replaces the animation "RewardFlyEnd"
};

// Shows by how much a reward is multiplied, for example "3X".
class RewardMultiplier : public Engine::Component {
public:
    void SetAmount(float amount) { amountText->SetText(fmt::format("{}X", amount)); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> amountText;
};

}  // namespace Corvex
