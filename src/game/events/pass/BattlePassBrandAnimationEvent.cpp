#include "game/events/pass/BattlePassBrandAnimationEvent.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassBrandAnimationEvent)

// Makes this class usable in the files that define screens and animations.
void BattlePassBrandAnimationEvent::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, buttonUI);   // the screen's template sets this field
    // The animation of a reward calls these functions by name, for example when its particles appear.
    fields.AddMethod("ShowingParticle", &BattlePassBrandAnimationEvent::ShowingParticle);
    fields.AddMethod("ParticleFinish", &BattlePassBrandAnimationEvent::ParticleFinish);
    fields.AddMethod("OnAnimationFinish", &BattlePassBrandAnimationEvent::OnAnimationFinish);
}

}  // namespace Corvex
