#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Particles.h"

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

// The sparks of a landmark for a match, and for a failed one.
class LandmarkParticles : public Engine::Component {
public:
    void PlayMatchParticles(int count) { matchParticles->Emit(count); }
    void PlayMatchFailParticles(int count) { matchFailParticles->Emit(count); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::ParticleEmitter> matchParticles, matchFailParticles;
};

// Lets an animation drive a value of the materials of several pictures. Other pictures with the same materials stay as they are.
class MiniTournamentMaterialAnimation : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnLateUpdate() override;

private:
    bool playAnimation = false;
    std::string propertyName;
    float a = 1;   // the value
    std::vector<Engine::Handle<Engine::Graphic>> images;
};

// Lets the camera of its object see what the main camera sees, but only some layers of it. A CameraView shows the result.
class RenderTextureEffect : public Engine::Component {
public:
    void SetActive(bool value);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;
    void OnLateUpdate() override;

private:
    void FindOriginalCamera();

    Engine::RenderLayerMask cullingMask;
    bool clearFlags = true;   // the camera fills its texture with its background first
    Engine::Handle<Engine::Camera> originalCamera;
};

}  // namespace Corvex
