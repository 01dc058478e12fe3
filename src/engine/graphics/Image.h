#pragma once

#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace Engine {

enum class ImageKind { Simple, Sliced, Tiled, Filled };
enum class FillMethod { Horizontal, Vertical, Radial };

// A picture that fills its object's rectangle. Pictures with a border are drawn as 9-slices, except if they are tiled
// or filled radially.
class Image : public Graphic {
public:
    Image() { isRaycastTarget = true; }

    const SpriteRef& GetSprite() const { return overrideSprite ? overrideSprite : sprite; }
    void SetSprite(SpriteRef newSprite);
    void SetOverrideSprite(SpriteRef newSprite);   // shown instead of the normal sprite, unless it is null
    void SetNativeSize();                          // sets the rectangle's size to the picture's size

    float GetFillAmount() const { return fillAmount; }
    void SetFillAmount(float amount) { fillAmount = glm::clamp(amount, 0.0f, 1.0f); }

    ImageKind kind = ImageKind::Simple;
    FillMethod fillMethod = FillMethod::Horizontal;
    bool fillsFromEnd = false;   // starts at the right or at the top, or goes counterclockwise
    float fillStart = 0;         // for FillMethod::Radial: degrees clockwise from the top
    bool preservesAspect = false;

    void Draw(Batch& batch) override;
    void Describe(Fields& fields) override;

private:
    Rect GetPicturePlace() const;
    void DrawPart(Batch& batch, Rect place) const;
    void DrawRadial(Batch& batch, Rect place) const;

    SpriteRef sprite;
    SpriteRef overrideSprite;
    float fillAmount = 1;
};

// Hides the parts of all objects below it that are outside of its rectangle, or outside of its picture's shape.
class Mask : public Component {
public:
    bool usesPicture = false;
    bool showsPicture = false;

    const Sprite* GetShape() const;   // null if the rectangle is used

    void Describe(Fields& fields) override;
};

}  // namespace Engine
