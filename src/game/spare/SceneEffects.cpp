#include "game/spare/SceneEffects.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/graphics/Material.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Rect;
using Engine::Transform;

REGISTER_COMPONENT(DelayedAnimatorStart)
REGISTER_COMPONENT(DisableIfNotVisisble)
REGISTER_COMPONENT(SandyShoresTextureOffset)
REGISTER_COMPONENT(ShadowSpriteBehaviour)
REGISTER_COMPONENT(LandmarkParticles)
REGISTER_COMPONENT(MiniTournamentMaterialAnimation)
REGISTER_COMPONENT(RenderTextureEffect)

void DelayedAnimatorStart::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, faceAnimator); }

// Starts the animation at a random time and with a random speed, so that neighbouring tiles don't move in step.
void DelayedAnimatorStart::OnEnable() {
    if (!faceAnimator) faceAnimator = GetComponent<Engine::Animator>();
    ASSERT_PRESENT(faceAnimator);
    if (!faceAnimator) return;
    const float startTime = Engine::Random::Value();
    faceAnimator->Play("MapTileIdle", startTime);
    faceAnimator->speed = 0.9f + 0.2f * Engine::Random::Value();
}

void DisableIfNotVisisble::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, parentGo); }

void DisableIfNotVisisble::OnCreate() {
    if (parentGo) parentGo->SetActive(false);
}

void DisableIfNotVisisble::OnLateUpdate() {
    if (!parentGo) return;
    const bool isVisible = IsVisible();
    if (parentGo->IsActiveSelf() != isVisible) parentGo->SetActive(isVisible);
}

// Returns true if any camera that draws this object's layer sees its graphic.
bool DisableIfNotVisisble::IsVisible() const {
    const auto graphic = GetComponent<Engine::Graphic>();
    if (!graphic || !graphic->IsEnabled()) return false;
    const Rect bounds = graphic->GetWorldBounds();
    return std::ranges::any_of(Engine::Camera::GetAll(), [&](const Engine::Camera* camera) {
        const Rect view = camera->GetWorldRect();
        const bool overlaps = glm::all(glm::lessThan(bounds.min, view.GetMax())) &&
                              glm::all(glm::lessThan(view.min, bounds.GetMax()));
        const bool drawsLayer = (camera->layers & 1u << GetObject().GetLayer()) != 0;
        return overlaps && drawsLayer;
    });
}

void SandyShoresTextureOffset::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, meshRenderer, speed); }

void SandyShoresTextureOffset::OnCreate() { ASSERT_PRESENT(meshRenderer); }

// Moves the texture a bit further over the surface in each frame.
void SandyShoresTextureOffset::OnUpdate() {
    if (!meshRenderer) return;
    offset += speed * static_cast<float>(Engine::Clock::GetDelta());
    Engine::Material& material = meshRenderer->GetOwnMaterial();
    const Engine::Vector4 scaleAndOffset = material.GetVector("_MainTex_ST");
    material.SetVector("_MainTex_ST", {scaleAndOffset.x, scaleAndOffset.y, offset.x, offset.y});
}

void ShadowSpriteBehaviour::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, referenceGO, alphaReducePerUnit, color);
}

// This object is the shadow of another one, the caster. When the caster moves or turns, OnLateUpdate() changes the shadow. For
// that, this function remembers the original sizes and positions.
void ShadowSpriteBehaviour::OnStart() {
    ASSERT_PRESENT(referenceGO);   // assertions only log a warning
    shadow = GetComponent<Engine::Graphic>();
    if (referenceGO) caster = referenceGO->GetComponent<Engine::Graphic>();
    Assert::IsNotNull(caster, "referenceMeshRenderer != null");
    if (!caster || !shadow) return SetEnabled(false);   // OnLateUpdate() isn't called then
    originalCasterHeight = caster->GetWorldBounds().size.y;
    originalCasterZ = caster->GetTransform().GetLocalPosition().z;
    originalShadowScale = GetTransform().GetLocalScale().y;
    shadow->SetColor(color);
}

// Lets the shadow follow the object that casts it. If the object gets flatter, for example because it turns, so does the shadow.
// The higher the object is raised, the fainter is the shadow.
void ShadowSpriteBehaviour::OnLateUpdate() {
    if (!caster || originalCasterHeight == 0) return;
    const Engine::Vector3 casterPosition = caster->GetTransform().GetLocalPosition();

    auto scale = GetTransform().GetLocalScale();
    scale.y = originalShadowScale * caster->GetWorldBounds().size.y / originalCasterHeight;
    GetTransform().SetLocalScale(scale);

    auto position = GetTransform().GetLocalPosition();
    position.x = casterPosition.x;
    GetTransform().SetLocalPosition(position);

    const float raisedBy = originalCasterZ - casterPosition.z;   // raised objects have a smaller z
    shadow->SetAlpha(std::max(0.0f, (color.a - alphaReducePerUnit * raisedBy) * caster->GetAlpha()));
}

void LandmarkParticles::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, matchParticles, matchFailParticles); }

void LandmarkParticles::OnCreate() { ASSERT_PRESENT(matchParticles, matchFailParticles); }

void MiniTournamentMaterialAnimation::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, playAnimation, propertyName, a, images);
}

void MiniTournamentMaterialAnimation::OnLateUpdate() {
    if (!playAnimation) return;
    for (const auto& image : images) image->GetOwnMaterial().SetFloat(propertyName, a);
}

void RenderTextureEffect::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, cullingMask, clearFlags); }

// This object has a camera that shows the same part of the world as the game's main camera. The map and the levels have different
// main cameras. So when the player opens or leaves a level, this object must find the new one.
void RenderTextureEffect::OnStart() {
    DataFramework::Get<ScreenObserver>()->activeSceneChanged.Add(*this, [this](const std::string& from, const std::string& to) {
        constexpr std::string_view levelScene = "ZuzivazScene";
        const bool isMainCameraNew = from == levelScene || to == levelScene;
        if (!isMainCameraNew) return;
        const bool isInUse = GetComponent<Engine::Camera>()->IsEnabled();
        if (isInUse) FindOriginalCamera();   // if it isn't in use, SetActive() finds the main camera later
    });
}

void RenderTextureEffect::SetActive(bool value) {
    if (value) FindOriginalCamera();
    GetComponent<Engine::Camera>()->SetEnabled(value);
    SetEnabled(value);
}

void RenderTextureEffect::FindOriginalCamera() {
    originalCamera = Engine::Camera::GetMain();
    ASSERT_PRESENT(originalCamera);
}

// Shows the same part of the world as the main camera, but only the layers in `cullingMask`.
void RenderTextureEffect::OnLateUpdate() {
    if (!originalCamera) return;
    Engine::Camera& own = *GetComponent<Engine::Camera>();
    own.GetTransform().SetPosition(originalCamera->GetTransform().GetPosition());
    own.orthographicSize = originalCamera->orthographicSize;
    own.depth = originalCamera->depth;
    own.background = originalCamera->background;
    own.rect = originalCamera->rect;
    own.nearClipPlane = originalCamera->nearClipPlane;
    own.farClipPlane = originalCamera->farClipPlane;
    own.layers = cullingMask;
    own.clears = clearFlags;
}

}  // namespace Corvex
