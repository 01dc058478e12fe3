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
    fields.AddMethod("ShowNormal", &ButtonSpriteSwap::ShowNormal);
    fields.AddMethod("ShowPressed", &ButtonSpriteSwap::ShowPressed);
    fields.AddMethod("ShowNormalSelected", &ButtonSpriteSwap::ShowNormalSelected);
    fields.AddMethod("ShowPressedSelected", &ButtonSpriteSwap::ShowPressedSelected);
}

void ButtonSpriteSwap::OnCreate() {
    Assert::IsNotNull(contentImage, "contentImage");
    Assert::IsNotNull(pressed, "pressed");
    Assert::IsNotNull(context, "context");
}

// Shows one of the button's four looks: normal or pressed, and selected or not. `look` is null for the normal one. `labelHeight`
// moves the button's label, which sinks a little while the button is pressed.
void ButtonSpriteSwap::Show(ButtonState state, const Engine::SpriteRef& look, float labelHeight) {
    ChangeState(state);   // plays a sound if the button was pressed or released
    // The button's own image has the normal look. `contentImage` replaces it for all other looks.
    const bool isNormalLook = look == nullptr;
    if (const auto ownImage = GetComponent<Engine::Image>()) ownImage->SetEnabled(isNormalLook);
    contentImage->SetOverrideSprite(look);
    UpdateOffset(labelHeight);
}

void ButtonSpriteSwap::UpdateOffset(float offset) {
    context->SetAnchoredPosition({context->GetAnchoredPosition().x, offset});
}

}  // namespace Corvex
