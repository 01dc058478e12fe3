#pragma once

#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/AutoPopupLogic.h"

namespace Corvex {

// Opens the automatic popups that are due on the level map, one after another. Skips popups whose open conditions aren't met.
class AutoPopupManager : public Engine::Component {
public:
    CommandLibrary::CommandEnumerator AutoPopupCommands(AutoPopupLogic::AutoPopupStartCondition occasion);

private:
    CommandLibrary::CommandEnumerator ShowPopup(AutoPopupLogic::Popup configured);
};

}  // namespace Corvex
