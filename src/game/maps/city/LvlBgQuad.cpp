#include "game/maps/city/LvlBgQuad.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(LvlBgQuad)

void LvlBgQuad::Describe(Engine::Fields& fields) {
    Component::Describe(fields);
    AUTHORED(fields, left, right);
}

void LvlBgQuad::SetWidth(float width) {
    constexpr float tolerance = 2;   // screens that are only this much wider get no additional pictures
    const float own = GetComponent<Engine::SpriteRenderer>()->GetLocalBounds().size.x * GetTransform().GetLocalScale().x;
    const auto needed = width > own + tolerance ? 2 * static_cast<std::size_t>(std::ceil((width / own - 1) / 2)) : 0;
    while (sides.size() < needed) AddSides();
    for (std::size_t i = 0; i < sides.size(); ++i) sides[i]->SetActive(i < needed);
}

// Adds one more picture at each side. Every second pair is mirrored.
void LvlBgQuad::AddSides() {
    const Engine::SpriteRenderer& strip = *GetComponent<Engine::SpriteRenderer>();
    const auto distance = static_cast<float>(sides.size() / 2 + 1);
    for (const float side : {-1.0f, 1.0f}) {
        Engine::SceneObject& more = Engine::SceneObject::Create("Side", &GetObject());
        more.GetTransform().SetLocalPosition({side * distance * strip.GetLocalBounds().size.x, 0, 0});
        auto& picture = more.AddComponent<Engine::SpriteRenderer>();
        picture.SetSprite(side < 0 ? left : right);
        picture.SetSortingOrder(strip.GetSortingOrder());
        picture.flipX = sides.size() / 2 % 2 == 1;
        sides.emplace_back(more);
    }
}

}  // namespace Corvex
