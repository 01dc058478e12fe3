#include "game/widgets/buttons/InputField.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/TakeClick.h"

namespace Corvex::Zuzivaz {

REPLACE_COMPONENT(InputField, InputField)

void InputField::OnPointerDown(const Engine::PointerEvent& event) {
    if (ButtonBlockManager::GetButtonsBlocked()) return;
    DataFramework::Get<ButtonBlockManager>()->MarkButtonInteraction(true);
    Engine::InputField::OnPointerDown(event);
}

void InputField::OnPointerUp(const Engine::PointerEvent& event) {
    DataFramework::Get<ButtonBlockManager>()->MarkButtonInteraction(false);
    Engine::InputField::OnPointerUp(event);
}

void InputField::OnPointerClick(const Engine::PointerEvent& event) {
    TakeClick(*this, event, UI::ButtonTag::None, [&] { Engine::InputField::OnPointerClick(event); });
}

}  // namespace Corvex::Zuzivaz
