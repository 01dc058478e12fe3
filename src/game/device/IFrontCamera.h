#pragma once

#include <memory>

#include "engine/graphics/Sprite.h"

namespace Corvex {

// The camera that looks at the player.
class IFrontCamera {
public:
    virtual ~IFrontCamera() = default;
    virtual void Play() = 0;
    virtual void Stop() = 0;
    virtual bool IsPlaying() const = 0;
    virtual Engine::SpriteRef GetPicture() = 0;               // what it sees now; whoever keeps it has a photo
    virtual float GetVideoRotationAngle() const { return 0; } // by which its pictures lie turned, clockwise

    static inline std::shared_ptr<IFrontCamera> instance;     // none where the phone has no such camera
};

}  // namespace Corvex
