#include "game/foundation/scene/SpriteRendererExtension.h"

#include "game/foundation/logging/Assert.h"

namespace Corvex::Extension {
namespace {

using Assertions::Assert;
using Engine::Sprite;

// Returns the renderer's sprite, or null if it has none. Logs a warning if the sprite's pivot isn't in the center.
Engine::SpriteRef GetCenteredSprite(const Engine::SpriteRenderer& renderer) {
    const Engine::SpriteRef sprite = renderer.GetSprite();
    ASSERT_PRESENT(sprite);
    if (!sprite) return sprite;
    for (const auto& [axis, pivot] : {std::pair('X', sprite->pivot.x), std::pair('Y', sprite->pivot.y)}) {
        Assert::IsTrue(pivot == 0.5f, fmt::format("Currently only sprites with pivot in center are supported! "
                                                  "{} pivot is: {}", axis, pivot));
    }
    return sprite;
}

}  // namespace

void SpriteRendererExtension::SetSize(SpriteRenderer& renderer, Vector2 size) {
    Assert::IsNotNull(renderer.GetSprite(), "renderer.sprite != null");
    if (renderer.GetSprite()) renderer.GetTransform().SetLocalScale({size / renderer.GetSprite()->size, 0});
}

// Moves the sprite so that one of its points is at `position`. `pivot` chooses the point: {0, 0} is a corner, and {0.5, 0.5} the
// center.
void SpriteRendererExtension::SetLocalPositionWithPivot(SpriteRenderer& renderer, Vector3 position, Vector2 pivot) {
    const auto sprite = GetCenteredSprite(renderer);
    if (!sprite) return;
    const Vector2 worldSize = sprite->size * Vector2(renderer.GetTransform().GetLocalScale()) / Sprite::pixelsPerUnit;
    renderer.GetTransform().SetLocalPosition(position + Vector3((0.5f - pivot) * worldSize, 0));
}

// Makes the sprite fill the rectangle between two points in the world.
void SpriteRendererExtension::SetBounds(SpriteRenderer& renderer, Vector2 min, Vector2 max) {
    if (!GetCenteredSprite(renderer)) return;
    renderer.GetTransform().SetPosition({(min + max) * 0.5f, 0});
    SetSize(renderer, (max - min) * Sprite::pixelsPerUnit);
}

}  // namespace Corvex::Extension
