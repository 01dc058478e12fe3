#include "game/play/popups/entry/InterfaceSelectButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(InterfaceSelectButton)

void InterfaceSelectButton::Describe(Engine::Fields& fields) {
    AUTHORED(fields, button, deselectByClickAgain);
}

void InterfaceSelectButton::OnCreate() { ASSERT_PRESENT(button); }

void InterfaceSelectButton::Select(bool selectedWithAds) {
    button->SetInteractable(button->GetInteractable() && deselectByClickAgain);
    isSelected = true;
    isSelectedWithAds = selectedWithAds;
    selectionChanged();
}

void InterfaceSelectButton::Deselect(bool invokeCallBack) {
    button->SetInteractable(button->GetInteractable() || !deselectByClickAgain);
    isSelected = false;
    if (invokeCallBack) selectionChanged();
}

}  // namespace Corvex::Zuzivaz
