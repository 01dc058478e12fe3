#pragma once

#include <functional>

#include "engine/animation/Animator.h"
#include "engine/animation/Curve.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Particles.h"

namespace Corvex {

// A point that the player has earned: a token that pops up, flies to where points are counted, and is gone.
class BattlePassFlyToken : public Engine::Component {
public:
    void StartFly(const Engine::Transform& target, std::function<void()> onFinish);
    void OnTokenPopUp() { isPopup = true; }   // by its animation

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Routine Fly(Engine::Vector3 targetPosition, std::function<void()> onFinish);

    Engine::Handle<Engine::Animator> animator;
    Engine::Curve curve;
    float flyDuration = 1.2f;
    Engine::Handle<Engine::ParticleEmitter> particle;
    Engine::Handle<Engine::Image> tokenImg;
    bool isPopup = false;
};

}  // namespace Corvex
