#pragma once

#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/AutoPopupLogic.h"

namespace Corvex {

// Opens the popups that are due at a moment on the level map, each when the one before has closed. Those that have no
// reason to open are left out.
class AutoPopupManager : public Engine::Component {
public:
    CommandLibrary::CommandEnumerator AutoPopupCommands(AutoPopupLogic::AutoPopupStartCondition moment);

private:
    CommandLibrary::CommandEnumerator ShowPopup(AutoPopupLogic::Popup due);
};

}  // namespace Corvex
