#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Particles.h"

// Small effects for scenes.
namespace Corvex {

// Starts the animations of neighbouring tiles at different times.
class DelayedAnimatorStart : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Handle<Engine::Animator> faceAnimator;   // if this is null, the object's own animator is used
};

// Deactivates `parentGo` while this object's graphic is outside of the camera's view. `parentGo` must not be a parent of
// this object.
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

// Moves a texture over a surface, for example sand under shallow water. The material must support scrolling.
class SandyShoresTextureOffset : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Graphic> meshRenderer;
    Engine::Vector2 speed = {0, 0};   // in texture sizes per second
    Engine::Vector2 offset = {0, 0};
};

// A shadow that follows an object, and fades when the object is raised.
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

    Engine::Handle<Engine::Graphic> caster, shadow;
    float originalCasterHeight = 1, originalCasterZ = 0, originalShadowScale = 1;
};

// Particles of a landmark: one effect for a match, and one for a failed match.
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

// Sets a material value of several images, so that an animation can change it. Other images with the same materials stay as
// they are.
class MiniTournamentMaterialAnimation : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnLateUpdate() override;

private:
    bool playAnimation = false;
    std::string propertyName;
    float a = 1;   // the value that the animation changes
    std::vector<Engine::Handle<Engine::Graphic>> images;
};

// Copies the main camera's view to the camera on this object, but only shows some layers. A CameraView displays the result.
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
    bool clearFlags = true;   // clears the texture with the background colour before each frame
    Engine::Handle<Engine::Camera> originalCamera;
};

}  // namespace Corvex
