#pragma once

#include "engine/graphics/Camera.h"

namespace Engine {

// Lets no other camera show the layers of this one: those of a new scene begin with all of them.
inline void KeepLayersFor(const Camera& owner) {
    for (Camera* camera : Camera::GetAll()) {
        if (camera != &owner) camera->layers = camera->layers & ~owner.layers;
    }
}

}  // namespace Engine
