#pragma once

#include "game/events/pass/BPRewardButtonUI.h"

namespace Corvex {

// Hands on what the animation of a reward's card tells.
class BattlePassBrandAnimationEvent : public Engine::Component {
public:
    void ShowingParticle() { buttonUI->ShowingParticle(); }
    void ParticleFinish() { buttonUI->ParticleFinish(); }
    void OnAnimationFinish() { buttonUI->OnAnimationFinish(); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<BPRewardButtonUI> buttonUI;
};

}  // namespace Corvex
