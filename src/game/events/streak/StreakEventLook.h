#pragma once

#include "game/foundation/commands/CommandDelegate.h"

namespace Engine {
class SceneObject;
}

namespace Corvex {

// Replaces pictures of the lighthouse with those of the event's skin. A skin called NAME has its pictures in art/streak_NAME,
// under the same names as in art/streak. Skins that aren't installed with the game are downloaded. Unknown skins change nothing.
struct StreakEventLook {
    static CommandLibrary::CommandDelegate Load();   // downloads the skin's pictures if necessary; waits at most 180 frames
    static void ApplySkin(const Engine::SceneObject& tree);   // call this each time the object is shown
};

}  // namespace Corvex
