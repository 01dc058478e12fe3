#pragma once

#include "engine/scene/Component.h"

// Components that move or remove their object.
namespace Corvex {

class AutoMover : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    bool resetPositionOnDisable = false;
    Engine::Vector3 speed = {0, 0, 0};   // units per second
    Engine::Vector3 basePos = {0, 0, 0};
};

class RotatingComponent : public Engine::Component {
public:
    bool isFrozen = false;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    float speed = 0;   // degrees per second, clockwise
};

class TimedDestruction : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    float time = 0;   // seconds left
};

namespace Zuzivaz {

// Keeps its object at `position`, even if something else moves the object.
class Transformer : public Engine::Component {
public:
    Engine::Vector3 position = {0, 0, 0};
    bool isOn = false;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;
};

class UISpinner : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    float speed = 0;   // degrees per second, clockwise
    Engine::Handle<Engine::Transform> spinObject;
};

}  // namespace Zuzivaz
}  // namespace Corvex
