#pragma once

#include "engine/graphics/Sprite.h"

namespace Corvex {

// Opens the camera for a selfie in front of a landmark. Before that, asks for permission to use the camera, and the
// shared storage on Android 6 and older.
class LandmarkSelfie {
public:
    static void Begin(const Engine::SpriteRef& landmark);
};

}  // namespace Corvex
