#pragma once

#include <string>

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// A step of a sequence for which the player has to wait. The sequence goes on whatever happens: a step that fails is logged
// and left behind, and so is one that waits for something that never comes. The time that the player spends with a popup or
// a tutorial doesn't count.
CommandLibrary::CommandDelegate WithPatience(std::string name, CommandLibrary::CommandFactory step, double seconds = 20);

}  // namespace Corvex
