#include "game/menu/MenuUI.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(MenuUI)

void MenuUI::Describe(Engine::Fields& fields) {
    AUTHORED(fields, transition, uiBlocker);
}

void MenuUI::OnCreate() {
    Assert::IsNotNull(transition, "transition != null");
    Assert::IsNotNull(uiBlocker, "uiBlocker != null");
}

void MenuUI::SetUIBlock(bool isBlocking) { uiBlocker->SetActive(isBlocking); }

}  // namespace Corvex
