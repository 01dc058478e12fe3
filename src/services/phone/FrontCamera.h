#pragma once

#include "game/device/IFrontCamera.h"

namespace Services {

// Always sees the same drawing of a smiling person.
class FrontCamera : public Corvex::IFrontCamera {
public:
    void Play() override { isPlaying = true; }
    void Stop() override { isPlaying = false; }
    bool IsPlaying() const override { return isPlaying; }
    Engine::SpriteRef GetPicture() override { return Engine::Sprite::Find("selfie/person"); }

private:
    bool isPlaying = false;
};

}  // namespace Services
