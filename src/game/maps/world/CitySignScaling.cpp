#include "game/maps/world/CitySignScaling.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(CitySignScaling)

void CitySignScaling::OnLateUpdate() {
    constexpr float scaleChange = 0.22f, offset = 0.335f;   // of the screen's height
    const auto camera = Engine::Camera::GetMain();
    if (!camera) return;
    const float size = 1 - scaleChange * (camera->WorldToViewport(GetTransform().GetPosition()).y - offset);
    GetTransform().SetLocalScale({size, size, 1});
}

}  // namespace Corvex
