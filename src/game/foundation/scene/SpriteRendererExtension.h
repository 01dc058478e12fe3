#pragma once

#include "engine/graphics/SpriteRenderer.h"

namespace Corvex::Extension {

// Sizes and positions sprites. All functions except SetSize() need sprites whose pivot is in the center.
class SpriteRendererExtension {
    using SpriteRenderer = Engine::SpriteRenderer;
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;

public:
    // Scales the sprite to this size in pixels. Its original size results in a scale of 1.
    static void SetSize(SpriteRenderer& renderer, Vector2 size);
    static void SetSize(SpriteRenderer& renderer, float width, float height) { SetSize(renderer, {width, height}); }

    // Moves the sprite so that its point `pivot` is at `position`. `pivot` is relative to the sprite's size, from 0 to 1.
    static void SetLocalPositionWithPivot(SpriteRenderer& renderer, Vector3 position, Vector2 pivot);
    static void SetLocalPositionWithPivot(SpriteRenderer& renderer, Vector3 position, float pivotX, float pivotY) {
        SetLocalPositionWithPivot(renderer, position, {pivotX, pivotY});
    }

    // `min` and `max` are world coordinates. The parent must have a scale of 1.
    static void SetBounds(SpriteRenderer& renderer, Vector2 min, Vector2 max);
};

}  // namespace Corvex::Extension
