#include "game/maps/world/CitySignScaling.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(CitySignScaling)

// Makes a city's sign on the world map smaller towards the top of the screen, so that it looks further away.
void CitySignScaling::OnLateUpdate() {
    constexpr float heightOfNormalSize = 0.335f, shrinkingToTop = 0.22f;
    const auto camera = Engine::Camera::GetMain();
    if (!camera) return;
    const float height = camera->WorldToViewport(GetTransform().GetPosition()).y;   // 0 at the bottom of the screen, 1 at the top
    const float size = 1 - shrinkingToTop * (height - heightOfNormalSize);
    GetTransform().SetLocalScale({size, size, 1});
}

}  // namespace Corvex
