#include "game/menu/MenuUI.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(MenuUI)

void MenuUI::Describe(Engine::Fields& fields) {
    AUTHORED(fields, transition, settings, uiBlocker);
}

void MenuUI::OnCreate() {
    ASSERT_PRESENT(transition, settings, uiBlocker);
    block.changed = [blocker = uiBlocker](bool isHeld) {
        if (blocker) blocker->SetActive(isHeld);
    };
}

}  // namespace Corvex
