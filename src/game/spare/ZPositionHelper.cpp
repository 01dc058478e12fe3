#include "game/spare/ZPositionHelper.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(ZPositionHelper)

// Moves the object from its parent's position a tiny bit towards the camera, so that it is drawn in front of its parent.
void ZPositionHelper::OnLateUpdate() {
    constexpr float distance = 0.01f;
    const auto camera = Engine::Camera::GetMain();
    const auto parent = GetTransform().GetParent();
    if (!camera || !parent) return;
    const Engine::Vector3 position = parent->GetPosition();
    const Engine::Vector3 toCamera = camera->GetTransform().GetPosition() - position;
    const float length = glm::length(toCamera);
    GetTransform().SetPosition(length > 0.00001f ? position + distance / length * toCamera : position);
}

}  // namespace Corvex
