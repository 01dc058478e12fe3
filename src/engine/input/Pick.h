#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

class Camera;

struct Picked {
    Handle<SceneObject> object;
    Handle<Camera> camera;   // the camera that shows the object
};

// Finds the topmost raycast target at a position on the screen.
Picked Pick(Vector2 screen);

}  // namespace Engine
