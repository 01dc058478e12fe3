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

void DelayedAnimatorStart::Describe(Engine::Fields& fields) { AUTHORED(fields, faceAnimator); }

void DelayedAnimatorStart::OnEnable() {
    if (!faceAnimator) faceAnimator = GetComponent<Engine::Animator>();
    ASSERT_PRESENT(faceAnimator);
    if (!faceAnimator) return;
    faceAnimator->Play("MapTileIdle", Engine::Random::Value());
    faceAnimator->speed = 0.9f + 0.2f * Engine::Random::Value();
}

void DisableIfNotVisisble::Describe(Engine::Fields& fields) { AUTHORED(fields, parentGo); }

void DisableIfNotVisisble::OnCreate() {
    if (parentGo) parentGo->SetActive(false);
}

void DisableIfNotVisisble::OnLateUpdate() {
    if (parentGo && parentGo->IsActiveSelf() != IsVisible()) parentGo->SetActive(!parentGo->IsActiveSelf());
}

bool DisableIfNotVisisble::IsVisible() const {
    const auto graphic = GetComponent<Engine::Graphic>();
    if (!graphic || !graphic->IsEnabled()) return false;
    const Rect bounds = graphic->GetWorldBounds();
    return std::ranges::any_of(Engine::Camera::GetAll(), [&](const Engine::Camera* camera) {
        const Rect seen = camera->GetWorldRect();
        const bool overlaps = glm::all(glm::lessThan(bounds.min, seen.GetMax())) &&
                              glm::all(glm::lessThan(seen.min, bounds.GetMax()));
        return overlaps && (camera->layers & 1u << GetObject().GetLayer()) != 0;
    });
}

void SandyShoresTextureOffset::Describe(Engine::Fields& fields) { AUTHORED(fields, meshRenderer, speed); }

void SandyShoresTextureOffset::OnCreate() { ASSERT_PRESENT(meshRenderer); }

void SandyShoresTextureOffset::OnUpdate() {
    if (!meshRenderer) return;
    offset += speed * static_cast<float>(Engine::Clock::GetDelta());
    Engine::Material& material = meshRenderer->GetOwnMaterial();
    const Engine::Vector4 repeats = material.GetVector("_MainTex_ST");
    material.SetVector("_MainTex_ST", {repeats.x, repeats.y, offset.x, offset.y});
}

void ShadowSpriteBehaviour::Describe(Engine::Fields& fields) {
    AUTHORED(fields, referenceGO, alphaReducePerUnit, color);
}

void ShadowSpriteBehaviour::OnStart() {
    ASSERT_PRESENT(referenceGO);
    own = GetComponent<Engine::Graphic>();
    if (referenceGO) reference = referenceGO->GetComponent<Engine::Graphic>();
    Assert::IsNotNull(reference, "referenceMeshRenderer != null");
    if (!reference || !own) return SetEnabled(false);
    referenceBoundY = reference->GetWorldBounds().size.y;
    referenceLocalPositionZ = reference->GetTransform().GetLocalPosition().z;
    defaultLocalScaleY = GetTransform().GetLocalScale().y;
    own->SetColor(color);
}

void ShadowSpriteBehaviour::OnLateUpdate() {
    if (!reference || referenceBoundY == 0) return;
    const Transform& caster = reference->GetTransform();
    Transform& shadow = GetTransform();

    auto scale = shadow.GetLocalScale();
    scale.y = defaultLocalScaleY * reference->GetWorldBounds().size.y / referenceBoundY;
    shadow.SetLocalScale(scale);

    auto place = shadow.GetLocalPosition();
    place.x = caster.GetLocalPosition().x;
    shadow.SetLocalPosition(place);

    const float lifted = referenceLocalPositionZ - caster.GetLocalPosition().z;
    own->SetAlpha(std::max(0.0f, (color.a - alphaReducePerUnit * lifted) * reference->GetAlpha()));
}

void LandmarkParticles::Describe(Engine::Fields& fields) { AUTHORED(fields, matchParticles, matchFailParticles); }

void LandmarkParticles::OnCreate() { ASSERT_PRESENT(matchParticles, matchFailParticles); }

void MiniTournamentMaterialAnimation::Describe(Engine::Fields& fields) {
    AUTHORED(fields, playAnimation, propertyName, a, images);
}

void MiniTournamentMaterialAnimation::OnLateUpdate() {
    if (!playAnimation) return;
    for (const auto& image : images) image->GetOwnMaterial().SetFloat(propertyName, a);
}

void RenderTextureEffect::Describe(Engine::Fields& fields) { AUTHORED(fields, cullingMask, clearFlags); }

// Levels have their own main camera. So this component must find the main camera again when a level is opened or left.
void RenderTextureEffect::OnStart() {
    DataFramework::Get<ScreenObserver>()->activeSceneChanged.Add(*this, [this](const std::string& from, const std::string& to) {
        constexpr std::string_view level = "ZuzivazScene";
        if (GetComponent<Engine::Camera>()->IsEnabled() && (from == level || to == level)) FindOriginalCamera();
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
