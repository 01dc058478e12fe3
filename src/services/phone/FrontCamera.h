#pragma once

#include "game/device/IFrontCamera.h"

namespace Services {

// Somebody who smiles and blinks, where there is no camera.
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
