#include "game/events/pass/BattlePassBrandAnimationEvent.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassBrandAnimationEvent)

void BattlePassBrandAnimationEvent::Describe(Engine::Fields& fields) {
    AUTHORED(fields, buttonUI);
    fields.Method("ShowingParticle", &BattlePassBrandAnimationEvent::ShowingParticle);
    fields.Method("ParticleFinish", &BattlePassBrandAnimationEvent::ParticleFinish);
    fields.Method("OnAnimationFinish", &BattlePassBrandAnimationEvent::OnAnimationFinish);
}

}  // namespace Corvex
