#include "game/menu/MenuUI.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/rewards/InterfaceCurrency.h"

namespace Corvex {

REGISTER_COMPONENT(MenuUI)

void MenuUI::Describe(Engine::Fields& fields) {
    AUTHORED(fields, transition, settings, goldCounter, uiBlocker);
}

void MenuUI::OnCreate() {
    ASSERT_PRESENT(transition, settings, goldCounter, uiBlocker);
    block.changed = [blocker = uiBlocker](bool isHeld) {
        if (blocker) blocker->SetActive(isHeld);
    };
}

}  // namespace Corvex
