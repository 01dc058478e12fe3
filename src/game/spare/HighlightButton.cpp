#include "game/spare/HighlightButton.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(HighlightButton)

void HighlightButton::Describe(Engine::Fields& fields) {
    SoundButton::Describe(fields);
    LIST_FIELDS(fields, flashEffectWhenHighlighted, bounceEffectWhenHighlighted);
}

void HighlightButton::OnCreate() {
    SoundButton::OnCreate();
    animator = GetComponentInChildren<Engine::Animator>(/*withInactive=*/true);
    ASSERT_PRESENT(animator);
    ResetTimer();
}

// Flashes or bounces each time the interval is over.
void HighlightButton::OnUpdate() {
    if (!HasAnyEffect() || !animator) return;
    highlightTimer -= static_cast<float>(Engine::Clock::GetDelta());
    if (highlightTimer >= 0) return;
    ResetTimer();
    OnHighlight();
}

// Lets the button flash or bounce. The interval until the next time begins when this animation has ended.
void HighlightButton::OnHighlight() {
    if (flashEffectWhenHighlighted) animator->SetTrigger("Flash");
    if (bounceEffectWhenHighlighted) animator->SetTrigger("Bounce");
    animator->Update(0);   // starts the animation at once, so that GetState() returns it
    highlightTimer += animator->GetClipLength(animator->GetState());
}

}  // namespace Corvex::Zuzivaz
