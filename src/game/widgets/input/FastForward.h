#pragma once

#include <functional>

#include "game/foundation/commands/Holders.h"

namespace Corvex {

// Lets the player fast-forward animations. As long as a token from Offer() exists, a tap or the phone's back button speeds up time.
// The animations still run in order, with all their effects. Time returns to normal when the token is destroyed, or `isWatched`
// returns false.
class FastForward {
public:
    // isWatched() returns whether the player can see the animation. For example, it returns false while a popup covers it.
    static CommandLibrary::Token Offer(std::function<bool()> isWatched);
    static bool IsOffered();

    // Call this when something begins to cover the screen, so that it appears at normal speed. Without this call, fast-forwarding
    // only stops in the next frame, and an animation that starts now would already be over by then.
    static void StopIfCovered();
};

}  // namespace Corvex
