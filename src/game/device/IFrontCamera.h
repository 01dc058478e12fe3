#pragma once

#include <memory>

#include "engine/graphics/Sprite.h"

namespace Corvex {

// The camera on the side of the screen, for selfies.
class IFrontCamera {
public:
    virtual ~IFrontCamera() = default;
    virtual void Play() = 0;
    virtual void Stop() = 0;
    virtual bool IsPlaying() const = 0;
    virtual Engine::SpriteRef GetPicture() = 0;   // the current picture. It doesn't change later, so it can be kept as a photo.
    virtual float GetVideoRotationAngle() const { return 0; } // degrees by which the pictures are rotated clockwise

    static inline std::shared_ptr<IFrontCamera> instance;     // null if the phone has no front camera
};

}  // namespace Corvex
