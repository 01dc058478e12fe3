#include "game/widgets/buttons/Button.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/HandleClick.h"

namespace Corvex::UI {

REPLACE_COMPONENT(Button, Button)

void Button::Describe(Engine::Fields& fields) {
    Engine::Button::Describe(fields);
    LIST_FIELDS(fields, tag);
}

void Button::OnPointerDown(const Engine::PointerEvent& event) {
    Engine::Button::OnPointerDown(event);
    if (Zuzivaz::ButtonBlockManager::IsBlocked(tag)) SetPressed(false);   // a blocked button doesn't look pressed
}

void Button::OnPointerClick(const Engine::PointerEvent& event) {
    HandleClick(*this, event, tag, [&] { Engine::Button::OnPointerClick(event); });
}

}  // namespace Corvex::UI
