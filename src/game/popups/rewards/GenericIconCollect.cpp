#include "game/popups/rewards/GenericIconCollect.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(GenericIconCollect)

void GenericIconCollect::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, boosterAnimator);
    fields.AddMethod("OnHit", &GenericIconCollect::OnHit);
}

// Lets the icon fly to its counter. At the end, an event in the animation calls newOnHit.
void GenericIconCollect::ShowAnim(std::function<void()> newOnHit) {
    onHit = std::move(newOnHit);
    Activate(true);
    boosterAnimator->SetEnabled(true);
    boosterAnimator->SetTrigger("flyToIcon");
}

void GenericIconCollect::Hide() {
    boosterAnimator->SetEnabled(false);
    Activate(false);
}

void GenericIconCollect::OnHit() {
    if (onHit) onHit();
}

}  // namespace Corvex
