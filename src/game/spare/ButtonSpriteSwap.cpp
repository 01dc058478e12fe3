#include "game/spare/ButtonSpriteSwap.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(ButtonSpriteSwap)

void ButtonSpriteSwap::Describe(Engine::Fields& fields) {
    SoundButton::Describe(fields);
    AUTHORED(fields, contentImage, normalSelected, pressed, pressedSelected, context, normalOffset, pressedOffset,
             pressedSelectedOffset);
    fields.Method("ShowNormal", &ButtonSpriteSwap::ShowNormal);
    fields.Method("ShowPressed", &ButtonSpriteSwap::ShowPressed);
    fields.Method("ShowNormalSelected", &ButtonSpriteSwap::ShowNormalSelected);
    fields.Method("ShowPressedSelected", &ButtonSpriteSwap::ShowPressedSelected);
}

void ButtonSpriteSwap::OnCreate() {
    Assert::IsNotNull(contentImage, "contentImage");
    Assert::IsNotNull(pressed, "pressed");
    Assert::IsNotNull(context, "context");
}

// Shows one of the button's four looks, and plays a sound if the button was pressed or released. `offset` is the height at which
// the button's content is drawn.
void ButtonSpriteSwap::Show(ButtonState state, const Engine::SpriteRef& look, float offset) {
    ChangeState(state);
    // Without a `look`, the button shows its own image.
    if (const auto own = GetComponent<Engine::Image>()) own->SetEnabled(!look);
    contentImage->SetOverrideSprite(look);
    UpdateOffset(offset);
}

void ButtonSpriteSwap::UpdateOffset(float offset) {
    context->SetAnchoredPosition({context->GetAnchoredPosition().x, offset});
}

}  // namespace Corvex
