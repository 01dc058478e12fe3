#include "game/spare/SceneEffects.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Rect;
using Engine::Transform;

REGISTER_COMPONENT(DelayedAnimatorStart)
REGISTER_COMPONENT(DisableIfNotVisisble)
REGISTER_COMPONENT(SandyShoresTextureOffset)
REGISTER_COMPONENT(ShadowSpriteBehaviour)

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

}  // namespace Corvex
