#pragma once

#include <functional>

#include "engine/animation/Animator.h"
#include "engine/animation/Curve.h"
#include "engine/graphics/Particles.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/rewards/ItemAmountText.h"
#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex {

// One icon on its way from where a reward was won to whatever counts it. Before each leg it swings back a little, as one
// who takes a run-up. Once there it leaves its trail for a second, and is gone.
class RewardFlyObject : public Engine::Component {
public:
    using Action = std::function<void(RewardFlyObject&)>;
    using Vector3 = Engine::Vector3;

    // By way of a place where it rests a while. Speeds are in world units a second.
    struct Flight {
        Vector3 midPos = {0, 0, 0};
        float speedToMid = 7, speedToObject = 7;
        double waitInterval = 0;
        Action onArriveMid, afterAnimation;
    };
    void FlyToObject(Engine::Handle<Engine::SceneObject> target, Flight flight);
    void FlyToMidpoint(Vector3 midPos, float speedToMid, Action onArriveMid);   // and stays there
    void FlyToTarget(Engine::Handle<Engine::SceneObject> target, float speedToObject, Action afterAnimation);

    // Through these places, without a run-up.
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

    // What the popup that sends it notes on it.
    struct Info {
        int amount = 0;                                       // of icons of its good
        Engine::Handle<Engine::SceneObject> finalTarget;
        bool isFlyingToTopPanel = true;
    };
    Info info;
    bool hideAfterMid = false;
    bool firstItem = false;                                   // of its good
    bool hasAdditionalGold = false;
    Engine::Handle<ItemAmountText> amountText;                // beside it, if it has one

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    CommandEnumerator FlyToPosBouncy(Vector3 targetPos, float speed);
    CommandEnumerator FlyBouncy(Engine::Handle<Engine::SceneObject> target, float speed);
    CommandEnumerator FlyThrough(std::vector<Leg> legs, double waitInterval, Action afterAnimation);
    CommandLibrary::CommandDelegate ScaleByCurve(double duration);
    void Hide();
    void Arrive(const Action& afterAnimation);

    Engine::Handle<RewardItemCreator> itemCreator;
    Engine::Curve flyPositionCurve;                           // progress of a leg over its time
    Engine::Curve lastMoveScaleCurve;                         // size during the last leg
    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<Engine::ParticleEmitter> particle, increaseParticle;
    Engine::Handle<Engine::SceneObject> rewardHolder;         // what is seen of it
    bool usingCurveAnimation = false;                         // instead of a state for the last leg
};

// "3X": what a reward is multiplied by.
class RewardMultiplier : public Engine::Component {
public:
    void SetAmount(float amount) { amountText->SetText(fmt::format("{}X", amount)); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> amountText;
};

}  // namespace Corvex
