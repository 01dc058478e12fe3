#include "engine/graphics/SpriteRenderer.h"

#include "engine/graphics/Batch.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"

namespace Engine {

REGISTER_COMPONENT(SpriteRenderer)

namespace {

// Starts to load the texture when the picture gets close to the visible area. Large pictures, such as the background of
// the map, take longer than a frame to load.
void LoadIfNear(Texture& texture, const Batch& batch, Rect place) {
    constexpr float margin = 0.2f;   // relative to the picture's size
    if (texture.IsLoaded() || batch.IsInSight(place)) return;
    if (batch.IsInSight({place.min - place.size * margin, place.size * (1 + 2 * margin)})) texture.Preload();
}

}  // namespace

void SpriteRenderer::Describe(Fields& fields) {
    Graphic::Describe(fields);
    LIST_FIELDS(fields, sprite, flipX, flipY);
}

void SpriteRenderer::SetSprite(SpriteRef newSprite) { sprite = std::move(newSprite); }

// Returns the rectangle that the picture covers, relative to the object, and before the object's scale is applied. The object's
// position is at the picture's pivot.
Rect SpriteRenderer::GetLocalBounds() const {
    if (!sprite) return {};
    const Vector2 size = sprite->size / Sprite::pixelsPerUnit;
    const Vector2 pivot = {flipX ? 1 - sprite->pivot.x : sprite->pivot.x,
                           flipY ? 1 - sprite->pivot.y : sprite->pivot.y};
    return {-size * pivot, size};
}

// Draws the picture, which may be mirrored. This is also called while the picture is outside of the screen. If it is close to the
// edge, its texture starts to load, because the player may soon see it.
void SpriteRenderer::Draw(Batch& batch) {
    if (!sprite) return;
    Rect place = GetLocalBounds();
    LoadIfNear(*sprite->texture, batch, place);
    for (const int axis : {0, 1}) {
        const bool isMirrored = axis == 0 ? flipX : flipY;
        if (!isMirrored) continue;
        place.min[axis] += place.size[axis];
        place.size[axis] *= -1;
    }
    batch.Draw(sprite.get(), place);
}

}  // namespace Engine
