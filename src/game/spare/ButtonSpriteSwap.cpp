#include "game/spare/ButtonSpriteSwap.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(ButtonSpriteSwap)

// Screens and popups are described in files, the templates. Tells which members of this button a template can set, and which
// functions it can call by their names. `context` is the part with the button's label, which moves down by an offset while the
// button is pressed. The picture for the normal look belongs to the button's own image, so it isn't in this list.
void ButtonSpriteSwap::Describe(Engine::Fields& fields) {
    SoundButton::Describe(fields);
    LIST_FIELDS(fields, contentImage, normalSelected, pressed, pressedSelected, context, normalOffset, pressedOffset,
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

// The button looks different while it is pressed, and while it is selected. Shows one of these looks. `look` is the picture, or
// null for the normal look. `labelHeight` is the position of the button's label, which sinks a little with the button.
void ButtonSpriteSwap::Show(ButtonState state, const Engine::SpriteRef& look, float labelHeight) {
    ChangeState(state);   // plays a sound if the button was pressed or released
    // The button has two images: its own one always has the normal look, and `contentImage` shows the others.
    const bool isNormalLook = look == nullptr;
    if (const auto ownImage = GetComponent<Engine::Image>()) ownImage->SetEnabled(isNormalLook);
    contentImage->SetOverrideSprite(look);
    UpdateOffset(labelHeight);
}

void ButtonSpriteSwap::UpdateOffset(float offset) {
    context->SetAnchoredPosition({context->GetAnchoredPosition().x, offset});
}

}  // namespace Corvex
