#include "game/events/pass/BattlePassBrandAnimationEvent.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassBrandAnimationEvent)

void BattlePassBrandAnimationEvent::Describe(Engine::Fields& fields) {
    AUTHORED(fields, buttonUI);
    fields.AddMethod("ShowingParticle", &BattlePassBrandAnimationEvent::ShowingParticle);
    fields.AddMethod("ParticleFinish", &BattlePassBrandAnimationEvent::ParticleFinish);
    fields.AddMethod("OnAnimationFinish", &BattlePassBrandAnimationEvent::OnAnimationFinish);
}

}  // namespace Corvex
