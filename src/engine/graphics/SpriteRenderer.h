#pragma once

#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace Engine {

// Shows a picture in its own size. The picture's pivot is at the object's position. 100 canvas units are one world
// unit.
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
