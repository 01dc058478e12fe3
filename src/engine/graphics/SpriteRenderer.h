#pragma once

#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace Engine {

// A picture in the world, in its own size around its pivot: 100 canvas units are one unit here.
class SpriteRenderer : public Graphic {
public:
    const SpriteRef& GetSprite() const { return sprite; }
    void SetSprite(SpriteRef newSprite);

    bool flipX = false;
    bool flipY = false;

    Rect GetLocalBounds() const override;
    void Draw(Batch& batch) override;
    void Describe(Fields& fields) override;

private:
    SpriteRef sprite;
};

}  // namespace Engine
