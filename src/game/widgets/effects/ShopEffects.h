#pragma once

#include "engine/scene/Component.h"

// What keeps the store alive.
namespace Corvex {

// Two beats, and a rest.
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

// Grows and shrinks, each ray at a pace of its own.
class ShopRay : public Engine::Component {
protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { StopAllRoutines(); }

private:
    Engine::Vector3 startScale = {1, 1, 1}, endScale = {1, 1, 1};
};

}  // namespace Corvex
