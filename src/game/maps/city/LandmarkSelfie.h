#pragma once

#include "engine/graphics/Sprite.h"

namespace Corvex {

// The way to a selfie before a landmark: the phone's owner has to allow the camera first, and on old systems the storage.
class LandmarkSelfie {
public:
    static void Begin(const Engine::SpriteRef& landmark);
};

}  // namespace Corvex
