#include "game/menu/InterfaceSideButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceSideButton)
REGISTER_COMPONENT(InterfaceSideButtonContainer)

void InterfaceSideButton::Describe(Engine::Fields& fields) { AUTHORED(fields, slotHeight); }

void InterfaceSideButtonContainer::Describe(Engine::Fields& fields) { AUTHORED(fields, sceneButtons); }

void InterfaceSideButtonContainer::OnCreate() {
    for (const auto& button : sceneButtons) {
        button->activationStateChanged.Add(this, &InterfaceSideButtonContainer::PlaceButtons);
    }
}

void InterfaceSideButtonContainer::AddButton(InterfaceSideButton& button) {
    button.activationStateChanged.Remove(this, &InterfaceSideButtonContainer::PlaceButtons);
    button.activationStateChanged.Add(this, &InterfaceSideButtonContainer::PlaceButtons);
    button.GetTransform().SetParent(&GetTransform(), false);
    sceneButtons.push_back(&button);
    PlaceButtons();
}

void InterfaceSideButtonContainer::PlaceButtons() {
    std::erase_if(sceneButtons, [](const auto& button) { return !button; });   // destroyed
    float y = 0;
    for (const auto& button : sceneButtons) {
        if (!button->GetObject().IsActiveSelf()) continue;
        button->GetTransform().SetAnchoredPosition({button->GetTransform().GetAnchoredPosition().x, y});
        y -= button->GetSlotHeight();
    }
}

}  // namespace Corvex
