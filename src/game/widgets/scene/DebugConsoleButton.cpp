#include "game/widgets/scene/DebugConsoleButton.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Engine::Platform;

REGISTER_COMPONENT(DebugConsoleButton)

void DebugConsoleButton::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, debugConsole, ownRoot);
}

// Players never see the console or this button: outside of development builds, both are removed at once.
void DebugConsoleButton::OnCreate() {
    ASSERT_PRESENT(debugConsole, ownRoot);
    if (const auto button = GetComponent<Engine::Button>()) {
        button->clicked.Add(this, &DebugConsoleButton::OnDebugConsoleButtonTriggered);
    }
    if (Platform::IsDevelopmentBuild()) return;
    if (debugConsole) debugConsole->Destroy();
    if (ownRoot) ownRoot->Destroy();
}

void DebugConsoleButton::OnDebugConsoleButtonTriggered() {
    if (Platform::IsDevelopmentBuild()) debugConsole->SetActive(!debugConsole->IsActiveSelf());
}

}  // namespace Corvex::Zuzivaz
