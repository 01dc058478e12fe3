#pragma once

#include "game/foundation/commands/Holders.h"

namespace Corvex {

// Until the token goes, nothing is heard of the game, as beside a video with its own sound. Music then goes on where it was.
CommandLibrary::Token SilenceGame();

}  // namespace Corvex
