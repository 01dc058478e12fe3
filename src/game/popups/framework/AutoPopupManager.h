#pragma once

#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"
#include "game/popups/framework/AutoPopupLogic.h"

namespace Corvex {

// Opens the popups that are due at a moment on the level map, each when the one before has closed. Those that have no
// reason to open are left out.
class AutoPopupManager : public Engine::Component {
public:
    CommandLibrary::CommandEnumerator AutoPopupCommands(AutoPopupLogic::AutoPopupStartCondition moment);
    bool IsShowingPus() const { return showing.IsHeld(); }

private:
    CommandLibrary::CommandEnumerator ShowPopup(AutoPopupLogic::Popup due);

    CommandLibrary::Holders showing;
};

}  // namespace Corvex
