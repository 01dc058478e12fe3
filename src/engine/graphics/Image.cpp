#include "engine/graphics/Image.h"

#include "engine/graphics/Batch.h"
#include "engine/graphics/PreloadPictures.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"

namespace Engine {

REGISTER_COMPONENT(Image)
REGISTER_COMPONENT(Mask)

void Image::Describe(Fields& fields) {
    Graphic::Describe(fields);
    AUTHORED(fields, sprite, kind, fillMethod, fillAmount, fillsFromEnd, fillStart, preservesAspect);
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

// Draws the filled part of the picture, for example of a progress bar. A picture with a border becomes shorter, so that
// both ends of the bar stay round. If the picture has no border, or if there isn't enough space for both ends, the rest
// of the picture is cut off.
void Image::DrawPart(Batch& batch, Rect place) const {
    const int axis = fillMethod == FillMethod::Horizontal ? 0 : 1;
    const Sprite* picture = GetSprite().get();
    const float bothEnds = picture ? picture->border[axis] + picture->border[axis + 2] : 0;   // width of the borders at both ends
    const float fullLength = place.size[axis], filledLength = fullLength * fillAmount;
    float drawnLength = fullLength;   // without a border, the picture keeps its length, and the rest is only cut off
    // With a border, the picture becomes as short as the filled part, but not shorter than both ends.
    if (bothEnds > 0) drawnLength = std::clamp(filledLength, std::min(bothEnds, fullLength), fullLength);
    if (fillsFromEnd) place.min[axis] += fullLength - drawnLength;
    place.size[axis] = drawnLength;
    Rect shown = Batch::whole;
    shown.size[axis] = filledLength / drawnLength;   // 1 if nothing must be cut off
    if (fillsFromEnd) shown.min[axis] = 1 - shown.size[axis];
    batch.DrawSliced(picture, place, Color::White(), shown);
}

// Draws the filled part of a picture that fills up like the face of a clock. It consists of triangles from the centre to the edges.
// Each triangle ends at the next corner of the picture. Angles are in degrees, clockwise from the top, as if the picture were a
// square: its corners are at 45, 135, 225 and 315 degrees.
void Image::DrawRadial(Batch& batch, Rect place) const {
    const float fullTurn = fillsFromEnd ? -360.0f : 360.0f, end = fillStart + fullTurn * fillAmount;
    const auto getPointAtEdge = [&](float degrees) {
        const Vector2 direction = {std::sin(glm::radians(degrees)), std::cos(glm::radians(degrees))};
        const Vector2 inPicture = 0.5f + direction * 0.5f / std::max(std::abs(direction.x), std::abs(direction.y));   // 0 to 1
        return Batch::Corner{place.min + place.size * inPicture, inPicture, Color::White()};
    };
    const Batch::Corner middle{place.GetCenter(), {0.5f, 0.5f}, Color::White()};
    constexpr std::size_t maxTriangles = 5;   // the picture's corners divide the turn at four places
    std::array<Batch::Corner, 3 * maxTriangles> corners;
    std::size_t count = 0;
    for (float from = fillStart; from != end && count < corners.size();) {
        const bool isClockwise = fullTurn > 0;
        // For example, the next corner after 0 degrees is at 45, and the next one after 45 is at 135.
        const float nextCorner = isClockwise ? std::floor((from + 45) / 90) * 90 + 45 : std::ceil((from - 45) / 90) * 90 - 45;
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
    AUTHORED(fields, usesPicture, showsPicture);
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
