#include "game/spare/ZPositionHelper.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(ZPositionHelper)

void ZPositionHelper::OnLateUpdate() {
    constexpr float distance = 0.01f;
    const auto camera = Engine::Camera::GetMain();
    const auto parent = GetTransform().GetParent();
    if (!camera || !parent) return;
    const Engine::Vector3 place = parent->GetPosition(), way = camera->GetTransform().GetPosition() - place;
    const float length = glm::length(way);
    GetTransform().SetPosition(length > 0.00001f ? place + distance / length * way : place);
}

}  // namespace Corvex
