#include "game/widgets/buttons/Toggle.h"

#include "engine/scene/ComponentTypes.h"
#include "game/widgets/input/HandleClick.h"

namespace Corvex::UI {

REPLACE_COMPONENT(Toggle, Toggle)

void Toggle::OnPointerClick(const Engine::PointerEvent& event) {
    HandleClick(*this, event, ButtonTag::None, [&] { Engine::Toggle::OnPointerClick(event); });
}

}  // namespace Corvex::UI
