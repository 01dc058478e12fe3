#pragma once

#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Popup {

// Wraps a command that runs while `attention` locks the level map. If the command shows nothing for more than one second, for
// example because it waits for the server, unlocks the map until the next popup opens by itself, so that the player can use it.
CommandLibrary::CommandDelegate ReleaseMapWhileWaiting(CommandLibrary::CommandDelegate command, Attention attention);

}  // namespace Corvex::Popup
