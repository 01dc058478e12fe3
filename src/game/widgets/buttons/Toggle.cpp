#include "game/widgets/buttons/Toggle.h"

#include "engine/scene/ComponentTypes.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/HandleClick.h"

namespace Corvex::UI {

REPLACE_COMPONENT(Toggle, Toggle)

// A blocked toggle ignores the touch, so it doesn't look pressed.
void Toggle::OnPointerDown(const Engine::PointerEvent& event) {
    if (!Zuzivaz::ButtonBlockManager::IsBlocked(ButtonTag::None)) Engine::Toggle::OnPointerDown(event);
}

void Toggle::OnPointerClick(const Engine::PointerEvent& event) {
    HandleClick(*this, event, ButtonTag::None, [&] { Engine::Toggle::OnPointerClick(event); });
}

}  // namespace Corvex::UI
