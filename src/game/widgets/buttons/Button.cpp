#include "game/widgets/buttons/Button.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/HandleClick.h"

namespace Corvex::UI {

REPLACE_COMPONENT(Button, Button)

void Button::Describe(Engine::Fields& fields) {
    Engine::Button::Describe(fields);
    AUTHORED(fields, tag);
}

// A blocked button ignores the touch, so it doesn't look pressed.
void Button::OnPointerDown(const Engine::PointerEvent& event) {
    if (!Zuzivaz::ButtonBlockManager::IsBlocked(tag)) Engine::Button::OnPointerDown(event);
}

void Button::OnPointerClick(const Engine::PointerEvent& event) {
    HandleClick(*this, event, tag, [&] { Engine::Button::OnPointerClick(event); });
}

}  // namespace Corvex::UI
