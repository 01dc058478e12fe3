#pragma once

#include <functional>

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Popup {

// Runs what has the map for itself. While that only waits, for pictures or an answer, the map is the player's again after a
// second: `unlock` gives it back.
CommandLibrary::CommandDelegate GiveWay(CommandLibrary::CommandDelegate command, std::function<void()> unlock);

}  // namespace Corvex::Popup
