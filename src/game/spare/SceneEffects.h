#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Graphic.h"

// Small things that keep a scene alive.
namespace Corvex {

// Lets tiles that stand side by side move out of step.
class DelayedAnimatorStart : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Handle<Engine::Animator> faceAnimator;   // its own if none
};

// Switches an object off while no camera sees this one's picture. It must not lie above this one.
class DisableIfNotVisisble : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    bool IsVisible() const;

    Engine::Handle<Engine::SceneObject> parentGo;
};

// Lets a picture pass over its surface, as sand under shallow water. Its material is one that scrolls.
class SandyShoresTextureOffset : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Graphic> meshRenderer;
    Engine::Vector2 speed = {0, 0};   // pictures a second
    Engine::Vector2 offset = {0, 0};
};

// A shadow that follows what casts it, and fades as that is lifted.
class ShadowSpriteBehaviour : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;
    void OnLateUpdate() override;

private:
    Engine::Handle<Engine::SceneObject> referenceGO;
    float alphaReducePerUnit = 0.5f;
    Engine::Color color;

    Engine::Handle<Engine::Graphic> reference, own;
    float referenceBoundY = 1, referenceLocalPositionZ = 0, defaultLocalScaleY = 1;
};

}  // namespace Corvex
