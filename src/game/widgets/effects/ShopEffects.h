#pragma once

#include "engine/scene/Component.h"

// Animations for the store.
namespace Corvex {

// Scales its object like a heartbeat: two beats, then a pause.
class ShopHeartBeat : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { StopAllRoutines(); }

private:
    float beatScaleUpDuration = 0.1f;
    float beatScale = 1.1f;
    float beatScaleDownDuration = 0.2f;
    float beatPause = 0.1f;
    float beatPauseLong = 0.5f;
};

// Lets a ray of light grow and shrink, at a random speed.
class ShopRay : public Engine::Component {
protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { StopAllRoutines(); }

private:
    Engine::Vector3 startScale = {1, 1, 1}, endScale = {1, 1, 1};
};

}  // namespace Corvex
