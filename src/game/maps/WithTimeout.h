#pragma once

#include <string>

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Runs a step of a sequence, and makes sure that the sequence goes on. If the step fails, or doesn't end within `seconds`, logs
// an error and ends the step. The timeout pauses while a popup or a tutorial is open.
CommandLibrary::CommandDelegate WithTimeout(std::string name, CommandLibrary::CommandFactory step, double seconds = 20);

}  // namespace Corvex
