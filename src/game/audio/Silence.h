#pragma once

#include "game/foundation/commands/Holders.h"

namespace Corvex {

// Mutes the game until the token is destroyed, for example during a video with sound. After that, the music continues where
// it was interrupted.
CommandLibrary::Token SilenceGame();

}  // namespace Corvex
