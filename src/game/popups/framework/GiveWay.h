#pragma once

#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Popup {

// Runs what has the map for itself. While that only waits, for pictures or an answer, the map is the player's again after a
// second.
CommandLibrary::CommandDelegate GiveWay(CommandLibrary::CommandDelegate command, Attention attention);

}  // namespace Corvex::Popup
