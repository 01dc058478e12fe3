#include "game/play/popups/entry/InterfaceSelectButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(InterfaceSelectButton)

void InterfaceSelectButton::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, button, deselectByClickAgain);
}

void InterfaceSelectButton::OnCreate() { ASSERT_PRESENT(button); }

// Some buttons can't be deselected by another tap, so they ignore taps until Deselect() is called.
void InterfaceSelectButton::Select(bool isFromVideo) {
    if (!deselectByClickAgain) button->SetInteractable(false);
    isSelected = true;
    isSelectedWithAds = isFromVideo;
    selectionChanged();
}

void InterfaceSelectButton::Deselect(bool invokeCallBack) {
    if (!deselectByClickAgain) button->SetInteractable(true);
    isSelected = false;
    if (invokeCallBack) selectionChanged();
}

}  // namespace Corvex::Zuzivaz
