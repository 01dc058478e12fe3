#include "game/widgets/motion/Movers.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Engine::Clock;
using Engine::Vector3;

REGISTER_COMPONENT(AutoMover)
REGISTER_COMPONENT(RotatingComponent)
REGISTER_COMPONENT(TimedDestruction)

namespace {

void Turn(Engine::Transform& transform, float speed) {
    const float angle = -speed * static_cast<float>(Clock::GetDelta());
    transform.SetLocalRotation(transform.GetLocalRotation() * Engine::FromEuler({0, 0, angle}));
}

}  // namespace

void AutoMover::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, resetPositionOnDisable, speed);
}

void AutoMover::OnEnable() { basePos = GetTransform().GetLocalPosition(); }

void AutoMover::OnUpdate() {
    GetTransform().SetPosition(GetTransform().GetPosition() + speed * static_cast<float>(Clock::GetDelta()));
}

void AutoMover::OnDisable() {
    if (resetPositionOnDisable) GetTransform().SetLocalPosition(basePos);
}

void RotatingComponent::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, speed, isFrozen);
}

void RotatingComponent::OnUpdate() {
    if (!isFrozen) Turn(GetTransform(), speed);
}

void TimedDestruction::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, time); }

void TimedDestruction::OnUpdate() {
    time -= static_cast<float>(Clock::GetDelta());
    if (time <= 0) GetObject().Destroy();
}

namespace Zuzivaz {

REGISTER_COMPONENT(Transformer)
REGISTER_COMPONENT(UISpinner)

void Transformer::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, position, isOn);
}

void Transformer::OnUpdate() {
    if (isOn) GetTransform().SetPosition(position);
}

void UISpinner::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, speed, spinObject);
}

void UISpinner::OnCreate() { ASSERT_PRESENT(spinObject); }

void UISpinner::OnUpdate() {
    if (spinObject) Turn(*spinObject, speed);
}

}  // namespace Zuzivaz
}  // namespace Corvex
