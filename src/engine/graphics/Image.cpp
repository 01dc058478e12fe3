#include "engine/graphics/Image.h"

#include "engine/graphics/Batch.h"
#include "engine/graphics/PreloadPictures.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"

namespace Engine {
namespace {

// Seen from its centre, a square has corners at 45, 135, 225 and 315 degrees. Returns the next corner after an angle. For example,
// clockwise after 0 degrees, it is at 45, and after 45 degrees at 135.
float GetNextCorner(float degrees, bool isClockwise) {
    return isClockwise ? std::floor((degrees + 45) / 90) * 90 + 45 : std::ceil((degrees - 45) / 90) * 90 - 45;
}

}  // namespace

REGISTER_COMPONENT(Image)
REGISTER_COMPONENT(Mask)

void Image::Describe(Fields& fields) {
    Graphic::Describe(fields);
    LIST_FIELDS(fields, sprite, kind, fillMethod, fillAmount, fillsFromEnd, fillStart, preservesAspect);
}

void Image::SetSprite(SpriteRef newSprite) { sprite = std::move(newSprite); }
void Image::SetOverrideSprite(SpriteRef newSprite) { overrideSprite = std::move(newSprite); }

void Image::SetNativeSize() {
    if (GetSprite()) GetTransform().SetSize(GetSprite()->size);
}

// Returns the rectangle that the picture fills. If it keeps its aspect ratio, it is centred, and may be smaller than the object.
Rect Image::GetPicturePlace() const {
    const Rect rect = GetTransform().GetRect();
    if (!preservesAspect || !GetSprite()) return rect;
    const Vector2 scale = rect.size / GetSprite()->size, size = GetSprite()->size * std::min(scale.x, scale.y);
    return {rect.GetCenter() - size * 0.5f, size};
}

// Draws the picture into the object's rectangle. Images of the kind `Filled` only show a part of it, for example progress bars.
void Image::Draw(Batch& batch) {
    const Rect place = GetPicturePlace();
    const Sprite* picture = GetSprite().get();
    if (kind == ImageKind::Tiled) return batch.DrawTiled(picture, place);
    const bool isWhole = kind != ImageKind::Filled || fillAmount >= 1;
    if (isWhole) return batch.DrawSliced(picture, place);
    const bool isPartVisible = fillAmount > 0;
    if (!isPartVisible) return;
    if (fillMethod == FillMethod::Radial) {
        DrawRadial(batch, place);
    } else {
        DrawPart(batch, place);
    }
}

// Draws the filled part of a picture, for example of a progress bar. If the picture has a border, its middle is drawn shorter, so
// that both ends of the bar stay round. A picture without a border is cut off instead.
void Image::DrawPart(Batch& batch, Rect place) const {
    const int axis = fillMethod == FillMethod::Horizontal ? 0 : 1;
    const float fullLength = place.size[axis], filledLength = fullLength * fillAmount;
    const Sprite* picture = GetSprite().get();
    const float bothEnds = picture ? picture->border[axis] + picture->border[axis + 2] : 0;   // width of the borders at both ends
    const bool hasBorder = bothEnds > 0;
    const float minLength = hasBorder ? std::min(bothEnds, fullLength) : fullLength;   // the picture isn't drawn shorter than this
    const float drawnLength = std::clamp(filledLength, minLength, fullLength);
    place.size[axis] = drawnLength;
    if (fillsFromEnd) place.min[axis] += fullLength - drawnLength;

    // If the filled part is even shorter than `minLength`, the rest of the picture is cut off.
    Rect shown = Batch::whole;
    shown.size[axis] = filledLength / drawnLength;
    if (fillsFromEnd) shown.min[axis] = 1 - shown.size[axis];
    batch.DrawSliced(picture, place, Color::White(), shown);
}

// Draws a part of a picture that fills up like the face of a clock. The part consists of triangles between the centre and the edges
// of the picture. A triangle has a straight side, so each one ends at the next corner of the picture. Angles are in degrees,
// clockwise from the top.
void Image::DrawRadial(Batch& batch, Rect place) const {
    const bool isClockwise = !fillsFromEnd;
    const float fullTurn = isClockwise ? 360.0f : -360.0f, end = fillStart + fullTurn * fillAmount;
    const auto getPointAtEdge = [&](float degrees) {
        const Vector2 direction = {std::sin(glm::radians(degrees)), std::cos(glm::radians(degrees))};
        const Vector2 inPicture = 0.5f + direction * 0.5f / std::max(std::abs(direction.x), std::abs(direction.y));   // 0 to 1
        return Batch::Corner{place.min + place.size * inPicture, inPicture, Color::White()};
    };
    const Batch::Corner middle{place.GetCenter(), {0.5f, 0.5f}, Color::White()};
    constexpr std::size_t maxTriangles = 5;   // the picture's corners divide the turn at four places
    std::array<Batch::Corner, 3 * maxTriangles> corners;
    std::size_t count = 0;
    for (float from = fillStart; from != end && count < corners.size();) {   // the second condition is only a safeguard
        const float nextCorner = GetNextCorner(from, isClockwise);
        const float to = isClockwise ? std::min(nextCorner, end) : std::max(nextCorner, end);
        for (const Batch::Corner& corner : {middle, getPointAtEdge(from), getPointAtEdge(to)}) corners[count++] = corner;
        from = to;
    }
    batch.DrawTriangles(GetSprite().get(), {corners.data(), count});
}

const Sprite* Mask::GetShape() const {
    const Handle<Image> image = usesPicture ? GetComponent<Image>() : nullptr;
    return image ? image->GetSprite().get() : nullptr;
}

void Mask::Describe(Fields& fields) {
    LIST_FIELDS(fields, usesPicture, showsPicture);
}

// Starts to load the pictures of all images in a tree that will soon be shown. Skips inactive children.
void PreloadPictures(const SceneObject& tree) {
    const auto image = tree.GetComponent<Image>();
    if (image && image->GetSprite()) image->GetSprite()->texture->Preload();
    for (const auto& child : tree.GetChildren()) {
        if (child->IsActiveSelf()) PreloadPictures(*child);
    }
}

}  // namespace Engine
