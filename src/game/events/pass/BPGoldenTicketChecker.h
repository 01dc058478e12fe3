#pragma once

#include <string>

#include "engine/animation/Animator.h"

namespace Corvex {

class BattlePassAnimationControl;

// The golden ticket on the page of the city pass. It looks different when the player has bought
// it. Each animation calls PlayNextAnimation() when it ends.
class BPGoldenTicketChecker : public Engine::Component {
public:
    void PlayNextAnimation();
    void TriggerShineAnimation();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { Refresh(); }

private:
    void Refresh();

    Engine::Handle<Engine::SceneObject> activeObject, disableObject;
    Engine::Handle<BattlePassAnimationControl> animationControl;
    Engine::Handle<Engine::Animator> animator;
    std::string lastAnimation;
};

}  // namespace Corvex
