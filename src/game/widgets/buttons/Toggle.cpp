#include "game/widgets/buttons/Toggle.h"

#include "engine/scene/ComponentTypes.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/HandleClick.h"

namespace Corvex::UI {

REPLACE_COMPONENT(Toggle, Toggle)

// A blocked toggle ignores the touch, so it doesn't look pressed.
void Toggle::OnPointerDown(const Engine::PointerEvent&) {
    if (!Zuzivaz::ButtonBlockManager::IsBlocked(ButtonTag::None)) SetPressed(true);
}

void Toggle::OnPointerUp(const Engine::PointerEvent&) { SetPressed(false); }
void Toggle::OnPointerExit(const Engine::PointerEvent&) { SetPressed(false); }

void Toggle::OnPointerClick(const Engine::PointerEvent& event) {
    HandleClick(*this, event, ButtonTag::None, [&] { Engine::Toggle::OnPointerClick(event); });
}

void Toggle::OnLateUpdate() { spring.Update(GetTransform(), IsPressed() && IsInteractable()); }

void Toggle::OnDisable() {
    Engine::Toggle::OnDisable();
    spring.Stop(GetTransform());
}

}  // namespace Corvex::UI
