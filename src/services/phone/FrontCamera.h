#pragma once

#include "game/device/IFrontCamera.h"

namespace Services {

// Shows an animated drawing of a smiling person in place of a real camera picture.
class FrontCamera : public Corvex::IFrontCamera {
public:
    void Play() override { isPlaying = true; }
    void Stop() override { isPlaying = false; }
    bool IsPlaying() const override { return isPlaying; }
    Engine::SpriteRef GetPicture() override;

private:
    bool isPlaying = false;
    Engine::SpriteRef picture;
    double takenAt = 0;
};

}  // namespace Services
