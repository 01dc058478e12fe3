#include "game/menu/MenuUI.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/rewards/InterfaceCurrency.h"

namespace Corvex {

REGISTER_COMPONENT(MenuUI)

void MenuUI::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, transition, settings, goldCounter, uiBlocker);
}

// As long as there are tokens from SetUIBlock(), an invisible object covers the menu and blocks all touches.
void MenuUI::OnCreate() {
    ASSERT_PRESENT(transition, settings, goldCounter, uiBlocker);
    block.changed = [blocker = uiBlocker](bool hasTokens) {
        if (blocker) blocker->SetActive(hasTokens);
    };
}

}  // namespace Corvex
