#include "game/maps/world/CitySignScaling.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(CitySignScaling)

void CitySignScaling::OnLateUpdate() {
    // Signs at the height `offset` have their normal size. Heights go from 0 at the bottom of the screen to 1 at the top.
    constexpr float scaleChange = 0.22f, offset = 0.335f;
    const auto camera = Engine::Camera::GetMain();
    if (!camera) return;
    const float size = 1 - scaleChange * (camera->WorldToViewport(GetTransform().GetPosition()).y - offset);
    GetTransform().SetLocalScale({size, size, 1});
}

}  // namespace Corvex
