#pragma once

#include "engine/graphics/Camera.h"

namespace Engine {

// Hides the layers of this camera from all other cameras, because cameras show all layers by default.
inline void ReserveLayersFor(const Camera& owner) {
    for (Camera* camera : Camera::GetAll()) {
        if (camera != &owner) camera->layers = camera->layers & ~owner.layers;
    }
}

}  // namespace Engine
