#pragma once

#include "engine/input/TouchFilter.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

class Camera;

struct Picked {
    Handle<SceneObject> object;
    Handle<Camera> camera;   // the camera that shows the object
};

// Finds the topmost raycast target at a position on the screen.
Picked Pick(Vector2 screen);

// Returns the object that reacts to a touch: the nearest one that has a handler of this type, beginning with `from`. The game can
// block objects with a TouchFilter, for example while a lesson only allows a certain button. If the nearest object is blocked, the
// result is null, even if one of its parents has a handler, too.
template <class Handler>
SceneObject* FindHandler(SceneObject* from) {
    for (SceneObject* at = from; at; at = at->GetParent()) {
        for (auto& component : at->GetComponents()) {
            if (!component->IsActiveAndEnabled() || !dynamic_cast<Handler*>(component.get())) continue;
            const bool isBlocked = TouchFilter::mayAnswer && !TouchFilter::mayAnswer(*at);
            return isBlocked ? nullptr : at;
        }
    }
    return nullptr;
}

}  // namespace Engine
