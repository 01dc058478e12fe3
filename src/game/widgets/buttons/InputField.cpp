#include "game/widgets/buttons/InputField.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/HandleClick.h"

namespace Corvex::Zuzivaz {

REPLACE_COMPONENT(InputField, InputField)

void InputField::OnPointerDown(const Engine::PointerEvent& event) {
    if (ButtonBlockManager::GetButtonsBlocked()) return;
    SetTouched(true);
    Engine::InputField::OnPointerDown(event);
}

void InputField::OnPointerUp(const Engine::PointerEvent& event) {
    SetTouched(false);
    Engine::InputField::OnPointerUp(event);
}

// If the field is disabled while it is pressed, OnPointerUp() isn't called.
void InputField::OnDisable() {
    SetTouched(false);
    Engine::InputField::OnDisable();
}

void InputField::SetTouched(bool touched) {
    if (std::exchange(isTouched, touched) == touched || DataFramework::IsNull()) return;
    DataFramework::Get<ButtonBlockManager>()->MarkButtonInteraction(touched);
}

void InputField::OnPointerClick(const Engine::PointerEvent& event) {
    HandleClick(*this, event, UI::ButtonTag::None, [&] { Engine::InputField::OnPointerClick(event); });
}

}  // namespace Corvex::Zuzivaz
