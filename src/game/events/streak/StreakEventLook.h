#pragma once

namespace Engine {
class SceneObject;
}

namespace Corvex {

// The event names a skin for its lighthouse: that has pictures of its own in art/streak_NAME, for those of art/streak that it may
// replace. An unknown skin leaves everything as it is.
struct StreakEventLook {
    static void Dress(const Engine::SceneObject& tree);
};

}  // namespace Corvex
