#include "game/maps/city/LvlBgQuad.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(LvlBgQuad)

void LvlBgQuad::SetWidth(float width) {
    const Engine::Rect own = GetRenderer().GetLocalBounds();
    const bool isWider = width > own.size.x * GetTransform().GetLocalScale().x;
    if (isWider && sides.empty()) {
        for (const float side : {-1.0f, 1.0f}) {
            Engine::SceneObject& more = Engine::SceneObject::Create("Side", &GetObject());
            more.GetTransform().SetLocalPosition({side * own.size.x, 0, 0});
            auto& picture = more.AddComponent<Engine::SpriteRenderer>();
            picture.SetSprite(GetRenderer().GetSprite());
            picture.SetSortingOrder(GetRenderer().GetSortingOrder());
            picture.flipX = true;
            sides.emplace_back(more);
        }
    }
    for (const auto& side : sides) side->SetActive(isWider);
}

}  // namespace Corvex
