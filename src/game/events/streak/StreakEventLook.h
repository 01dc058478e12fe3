#pragma once

#include "game/foundation/commands/CommandDelegate.h"

namespace Engine {
class SceneObject;
}

namespace Corvex {

// The event names a skin for its lighthouse: that has pictures of its own in art/streak_NAME, for those of art/streak that it may
// replace. One that is newer than the game comes in a package. An unknown skin leaves everything as it is.
struct StreakEventLook {
    static CommandLibrary::CommandDelegate Load();   // the pictures that come in a package; waits at most 180 frames
    static void Dress(const Engine::SceneObject& tree);
};

}  // namespace Corvex
