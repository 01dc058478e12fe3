#pragma once

#include "engine/graphics/SpriteRenderer.h"

namespace Corvex::Extension {

// Sizes and places a picture by its outline. All but SetSize expect its pivot in the middle.
class SpriteRendererExtension {
    using SpriteRenderer = Engine::SpriteRenderer;
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;

public:
    // In pixels of the picture for each unit of the parent: its own width gives a scale of 1.
    static void SetSize(SpriteRenderer& renderer, Vector2 size);
    static void SetSize(SpriteRenderer& renderer, float width, float height) { SetSize(renderer, {width, height}); }

    // The picture's point at this share of its size comes to lie on the position.
    static void SetLocalPositionWithPivot(SpriteRenderer& renderer, Vector3 position, Vector2 pivot);
    static void SetLocalPositionWithPivot(SpriteRenderer& renderer, Vector3 position, float pivotX, float pivotY) {
        SetLocalPositionWithPivot(renderer, position, {pivotX, pivotY});
    }

    // A box in the world, where the parent is not scaled.
    static void SetBounds(SpriteRenderer& renderer, Vector2 min, Vector2 max);
};

}  // namespace Corvex::Extension
