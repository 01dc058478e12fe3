#pragma once

#include "game/events/pass/BPRewardButtonUI.h"

namespace Corvex {

// Forwards calls from a reward's animation to BPRewardButtonUI.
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
