#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

class Camera;

struct Picked {
    Handle<SceneObject> object;
    Handle<Camera> camera;   // that shows it
};

// What a touch at a place of the screen meets: the topmost raycast target, in the order in which things are drawn.
Picked Pick(Vector2 screen);

}  // namespace Engine
