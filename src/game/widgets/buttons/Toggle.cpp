#include "game/widgets/buttons/Toggle.h"

#include "engine/scene/ComponentTypes.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/HandleClick.h"

namespace Corvex::UI {

REPLACE_COMPONENT(Toggle, Toggle)

void Toggle::OnPointerDown(const Engine::PointerEvent& event) {
    Engine::Toggle::OnPointerDown(event);
    if (Zuzivaz::ButtonBlockManager::IsBlocked(ButtonTag::None)) SetPressed(false);   // a blocked toggle doesn't look pressed
}

void Toggle::OnPointerClick(const Engine::PointerEvent& event) {
    HandleClick(*this, event, ButtonTag::None, [&] { Engine::Toggle::OnPointerClick(event); });
}

}  // namespace Corvex::UI
