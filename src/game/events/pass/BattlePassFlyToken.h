#pragma once

#include <functional>

#include "engine/animation/Animator.h"
#include "engine/animation/Curve.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Particles.h"

namespace Corvex {

// A token for a point that the player has earned. It pops up, flies to the progress bar, and disappears.
class BattlePassFlyToken : public Engine::Component {
public:
    void StartFly(const Engine::Transform& target, std::function<void()> onFinish);
    void OnTokenPopUp() { hasPoppedUp = true; }   // called by the animation

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Routine Fly(Engine::Vector3 targetPosition, std::function<void()> onFinish);

    Engine::Handle<Engine::Animator> animator;
    Engine::Curve curve;
    float flyDuration = 1.2f;
    Engine::Handle<Engine::ParticleEmitter> particle;
    Engine::Handle<Engine::Image> tokenImg;
    bool hasPoppedUp = false;
};

}  // namespace Corvex
