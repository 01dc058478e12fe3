#include "game/spare/HighlightButton.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(HighlightButton)

void HighlightButton::Describe(Engine::Fields& fields) {
    SoundButton::Describe(fields);
    AUTHORED(fields, flashEffectWhenHighlighted, bounceEffectWhenHighlighted);
}

void HighlightButton::OnCreate() {
    SoundButton::OnCreate();
    animator = GetComponentInChildren<Engine::Animator>(true);
    ASSERT_PRESENT(animator);
    ResetTimer();
}

void HighlightButton::OnUpdate() {
    if (!HasAnyEffect() || !animator) return;
    highlightTimer -= static_cast<float>(Engine::Clock::GetDelta());
    if (highlightTimer >= 0) return;
    ResetTimer();
    OnHighlight();
}

void HighlightButton::OnHighlight() {
    if (flashEffectWhenHighlighted) animator->SetTrigger("Flash");
    if (bounceEffectWhenHighlighted) animator->SetTrigger("Bounce");
    animator->Update(0);
    highlightTimer += animator->GetClipLength(animator->GetState());
}

}  // namespace Corvex::Zuzivaz
