#pragma once

#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace Engine {

enum class ImageKind { Simple, Sliced, Tiled, Filled };
enum class FillMethod { Horizontal, Vertical, Radial };

// A picture that fills its object's rectangle. With a border it is drawn as a 9-slice unless it says otherwise.
class Image : public Graphic {
public:
    Image() { isRaycastTarget = true; }

    const SpriteRef& GetSprite() const { return overrideSprite ? overrideSprite : sprite; }
    void SetSprite(SpriteRef newSprite);
    void SetOverrideSprite(SpriteRef newSprite);   // shown instead, until it is none again
    void SetNativeSize();                          // the rectangle takes the picture's size

    float GetFillAmount() const { return fillAmount; }
    void SetFillAmount(float amount) { fillAmount = glm::clamp(amount, 0.0f, 1.0f); }

    ImageKind kind = ImageKind::Simple;
    FillMethod fillMethod = FillMethod::Horizontal;
    bool fillsFromEnd = false;   // from the right, from above, or against the clock
    float fillStart = 0;         // radial: degrees clockwise from the top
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

// Shows only what lies within its rectangle, or within its picture's shape.
class Mask : public Component {
public:
    bool usesPicture = false;
    bool showsPicture = false;

    const Sprite* GetShape() const;   // none if it is the rectangle

    void Describe(Fields& fields) override;
};

}  // namespace Engine
