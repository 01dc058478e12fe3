#include "engine/graphics/Batch.h"

#include <ranges>

#include "engine/graphics/Material.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/Texture.h"

namespace Engine {
namespace {

// Maximum number of corners of a clipped polygon. Each line of a mask can add one. So this is enough for six masks, one inside the
// other. Graphics aren't cut at further masks.
constexpr int maxCorners = 32;

// Opaque areas are reduced by this many screen pixels on each side, because their edges are blended with the
// surroundings.
constexpr float opaqueMarginInPixels = 2;
constexpr float minOpaqueSize = 8;   // pixels; smaller opaque areas are ignored

constexpr float depthSteps = 65535;   // number of different values in the depth buffer
constexpr float nearestStepOfGraphics = depthSteps - 2;   // Gpu::ClearAndLimitTo() uses a nearer one to protect parts of the target

// Returns the depth of a graphic, from 1 for the furthest to -1 for the nearest. It tells the graphics card what is hidden behind
// something else. `order` counts the graphics of a frame, from back to front.
float FindDepth(int order) {
    const float step = std::min(static_cast<float>(order) + 1, nearestStepOfGraphics);
    return 1 - 2 * step / depthSteps;
}

// Converts a colour for the graphics card: 8 bits for each part, premultiplied by the opacity.
std::array<std::uint8_t, 4> Pack(Color color) {
    const auto part = [](float value) { return static_cast<std::uint8_t>(glm::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); };
    return {part(color.r * color.a), part(color.g * color.a), part(color.b * color.a), part(color.a)};
}

struct Point {
    Vector2 position;

    Point MixWith(const Point& other, float t) const { return {glm::mix(position, other.position, t)}; }
};

// A convex polygon that is clipped at the edges of masks.
template <class Corner>
class ClippedPolygon {
public:
    explicit ClippedPolygon(std::span<const Corner> corners) : corners(corners) {}
    ClippedPolygon(const ClippedPolygon&) = delete;   // `corners` may refer to the polygon's own buffers

    std::span<const Corner> GetCorners() const { return corners; }

    // Returns true if the polygon can't be clipped any more, because each cut can add a corner.
    bool IsFull() const { return corners.size() == maxCorners; }

    // Cuts off what is beyond a line (a, b, c): all points with a * x + b * y + c < 0. Does nothing if the polygon already has the
    // maximum number of corners, because a cut can add one.
    void Cut(Vector3 line) {
        const auto getSide = [&](const Corner& corner) { return glm::dot(line, Vector3(corner.position, 1)); };
        const bool isUncut = std::ranges::all_of(corners, [&](const Corner& corner) { return getSide(corner) >= 0; });
        if (isUncut || IsFull()) return;
        const bool isInFirstBuffer = corners.data() == buffers[0].data();
        auto& cut = buffers[isInFirstBuffer ? 1 : 0];
        std::size_t count = 0;
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const Corner &from = corners[i], &to = corners[(i + 1) % corners.size()];
            const float fromSide = getSide(from), toSide = getSide(to);
            const bool crossesLine = (fromSide >= 0) != (toSide >= 0);
            if (fromSide >= 0) cut[count++] = from;
            if (crossesLine) cut[count++] = from.MixWith(to, fromSide / (fromSide - toSide));
        }
        corners = {cut.data(), count};
    }

private:
    std::span<const Corner> corners;
    std::array<std::array<Corner, maxCorners>, 2> buffers;   // a cut reads from one buffer, and writes to the other
};

// Moves a line (a, b, c) of a mask inwards by a number of pixels, so that the mask hides more. The line hides all points of the
// view with a * x + b * y + c < 0. The view goes from -1 to 1, so a pixel has the size 2 / viewPixels.
Vector3 MoveInwards(Vector3 line, float pixels, Vector2 viewPixels) {
    line.z -= pixels * glm::length(Vector2(line) * 2.0f / viewPixels);
    return line;
}

// The game skips what is hidden behind the opaque areas of a picture. But at their edges, something of the background shines
// through. Returns how wide these edges are on each axis, relative to the picture. `sizeInPixels` is the size of the whole picture
// on the screen.
Vector2 GetOpaqueMargin(const Sprite& sprite, Vector2 sizeInPixels) {
    // Usually, 2 pixels on the screen are enough. But a picture can be squeezed, for example to a quarter of its width, while it
    // keeps its height. The graphics card then draws a copy that is reduced to a quarter on both axes. Each pixel of this copy is 4
    // pixels high on the screen, and so the upper and lower edges are 4 times as wide.
    const Vector2 reduction = sprite.area.size * sprite.texture->GetSize() / sizeInPixels;   // (4, 1) in the example
    const float strongerReduction = std::max(reduction.x, reduction.y);
    const Vector2 widening = strongerReduction > 1 ? strongerReduction / reduction : Vector2(1);   // (1, 4) in the example
    return opaqueMarginInPixels * widening / sizeInPixels;
}

// The border of a 9-slice, for example of a button, keeps its size, and only the middle part is stretched. But if there is too
// little space for the middle part, it isn't squeezed, because it would be blurred. Instead, a piece is skipped at both ends. The
// player doesn't notice that, because the middle part looks the same everywhere.
//
// Returns the size of each skipped piece. All sizes are relative to the whole picture. For example, if the middle part is 0.4, and
// there is only space for 0.3, a piece of 0.05 is skipped at both ends.
float GetSkippedShare(float middleShare, float fittingShare) {
    const bool hasBorder = middleShare < 1;
    if (!hasBorder) return 0;   // the middle part is the whole picture, so nothing of it may be missing
    return std::max((middleShare - fittingShare) / 2, 0.0f);
}

std::uint64_t Mix(std::uint64_t hash, std::uint64_t part) {
    hash = (hash ^ part) * 0x9e3779b97f4a7c15u;
    return hash ^ hash >> 32;
}

const Sprite& OrPlain(const Sprite* sprite) { return sprite ? *sprite : *Sprite::GetPlain(); }

}  // namespace

// Starts a new frame, or another camera. `newView` transforms world coordinates to the camera's view, in which both axes go from -1
// to 1. `pixels` is the size of the target.
void Batch::Begin(const Affine& newView, Vector2 pixels) {
    view = newView;
    viewPixels = pixels;
    vertices.clear();
    indices.clear();
    runs.clear();
    calls.clear();
    opaqueTriangles.clear();
}

// A graphic is an object on the screen, for example a picture or a text. It adds its parts to this batch, so that many graphics can
// be drawn at once. Called before the first part, to set what all of them have in common, such as the colour. `order` counts the
// graphics of a frame, from back to front.
void Batch::BeginGraphic(const void* newOwner, int order, const Affine& toWorld, Color newColor,
                         const Material* newMaterial, const Clip* newClip, bool newIsMovingDecoration) {
    owner = newOwner;
    depth = FindDepth(order);
    SetPlace(toWorld);
    clip = newClip;   // the area that masks leave visible, or null
    material = newMaterial;
    color = material ? newColor * material->GetTint() : newColor;
    // Some materials mix each pixel with others from the same picture. So they must know which picture they are drawing.
    isBoundToSprite = material && IsBoundToSprite(*material);
    isMovingDecoration = newIsMovingDecoration;   // the screen is drawn less often while nothing else changes
    isNewGraphic = true;                          // its parts are kept apart from those of the last graphic
    isLowest = order == 0;                        // nothing can be hidden behind this graphic
}

// Sets the units of the current graphic. `toWorld` transforms them to world coordinates.
void Batch::SetPlace(const Affine& toWorld) {
    const Affine all = view * toWorld;
    toView = glm::mat3x2(Vector2(all.linear[0]), Vector2(all.linear[1]), Vector2(all.shift));
    pixelsPerUnit = glm::length(toView[1] * viewPixels) / 2;   // the view is 2 units high, from -1 to 1
}

void Batch::UseWorldSpace() { SetPlace({}); }

// Moves a position of the graphic to the nearest corner of a screen pixel, so that texts are drawn sharply.
Vector2 Batch::AlignToPixels(Vector2 place) const {
    const bool isRotated = toView[0].y != 0 || toView[1].x != 0;
    if (isRotated) return place;
    const Vector2 inView = toView * Vector3(place, 1);   // on both axes, the view goes from -1 to 1
    const Vector2 pixel = (inView + 1.0f) * viewPixels / 2.0f;
    const Vector2 shiftInView = (glm::round(pixel) - pixel) * 2.0f / viewPixels;
    return place + shiftInView / Vector2(toView[0].x, toView[1].y);
}

// Returns true if the player can see any part of a rectangle: it is on the screen, and not completely hidden by masks. `place` is
// in the graphic's own units.
bool Batch::IsInSight(Rect place) const {
    const Vector2 low = place.min, high = place.GetMax();
    const auto toScreen = [&](Vector2 corner) { return Point{toView * Vector3(corner, 1)}; };
    const std::array rectangle = {toScreen(low), toScreen({high.x, low.y}), toScreen(high), toScreen({low.x, high.y})};
    ClippedPolygon<Point> visiblePart(rectangle);
    if (clip) {
        for (const Vector3 edgeOfMask : clip->lines) visiblePart.Cut(edgeOfMask);
    }
    Box box;
    for (const Point& corner : visiblePart.GetCorners()) box.AddPoint(corner.position);
    const Box screen = {.min = Vector2(-1), .max = Vector2(1)};   // on both axes, the screen goes from -1 to 1
    return box.Overlaps(screen);
}

// Draws the part `shown` of a picture that would fill `place`. Coordinates in the picture go from 0 to 1.
void Batch::Draw(const Sprite* sprite, Rect place, Color tint, Rect shown) {
    const Vector2 min = shown.min, max = shown.GetMax();
    if (min.x >= max.x || min.y >= max.y) return;
    DrawPart(OrPlain(sprite), {place.min + place.size * min, place.size * shown.size}, shown, tint);
}

// Draws a picture with a border that isn't stretched, for example a button, whose round corners always look the same. Such a
// picture is called a 9-slice. Only the part `shown` is drawn, for example of a progress bar. Its coordinates go from 0 to 1.
void Batch::DrawSliced(const Sprite* sprite, Rect place, Color tint, Rect shown) {
    if (!sprite || sprite->border == Vector4(0)) return Draw(sprite, place, tint, shown);
    const auto [left, top, right, bottom] = std::array{sprite->border[0], sprite->border[1], sprite->border[2], sprite->border[3]};
    const Vector2 lowBorder = {left, bottom}, highBorder = {right, top};
    // If there isn't enough space, the border is squeezed. For example, if it is 30 wide on both sides, and the place only 40, then
    // 20 are left for each side. Both axes are squeezed equally, so that round corners stay round.
    const Vector2 fittingBorder = glm::abs(place.size) / glm::max(lowBorder + highBorder, Vector2(1e-6f));
    const float squeeze = std::min({1.0f, fittingBorder.x, fittingBorder.y});
    const Vector2 low = lowBorder * squeeze, high = highBorder * squeeze;

    // The part between the borders may be too long for the space that is left. It isn't squeezed more than the border. Instead, a
    // piece at each of its ends isn't drawn. All shares are relative to the whole picture.
    const Vector2 lowShare = lowBorder / sprite->size, highShare = highBorder / sprite->size;
    const Vector2 middleShare = Vector2(1) - lowShare - highShare;
    const Vector2 spaceBetweenBorders = glm::abs(place.size) - low - high;
    const Vector2 fittingShare = spaceBetweenBorders / squeeze / sprite->size;
    const Vector2 skippedShare = {GetSkippedShare(middleShare.x, fittingShare.x), GetSkippedShare(middleShare.y, fittingShare.y)};

    const Rect visibleArea = {place.min + place.size * shown.min, place.size * shown.size};
    DrawGrid(*sprite, {place.min, place.min + low, place.GetMax() - high, place.GetMax()},
             {Vector2(0), lowShare, Vector2(1) - highShare, Vector2(1)}, skippedShare, tint, visibleArea);
}

// Draws a 9-slice, for example a button, as far as it is inside `visibleArea`. A 9-slice is a picture that consists of three rows
// and three columns, because its border isn't stretched. So there are four edges on each axis. `places` has their positions, and
// `shares` has their positions in the picture, from 0 to 1.
//
// If there isn't enough space for the whole middle part, `skippedShare` is left out at both of its ends. For example, if the middle
// part goes from 0.3 to 0.7 in the picture, and 0.1 is skipped, only 0.4 to 0.6 is drawn.
void Batch::DrawGrid(const Sprite& sprite, const std::array<Vector2, 4>& places, const std::array<Vector2, 4>& shares,
                     Vector2 skippedShare, Color tint, Rect visibleArea) {
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Vector2 low = {places[column].x, places[row].y}, high = {places[column + 1].x, places[row + 1].y};
            const Vector2 from = glm::max(low, visibleArea.min), to = glm::min(high, visibleArea.GetMax());
            if (from.x >= to.x || from.y >= to.y) continue;   // there is no space for this part, or it is outside of `visibleArea`
            Vector2 lowShare = {shares[column].x, shares[row].y}, highShare = {shares[column + 1].x, shares[row + 1].y};
            const bool isInMiddleColumn = column == 1, isInMiddleRow = row == 1;
            if (isInMiddleColumn) {
                lowShare.x += skippedShare.x;
                highShare.x -= skippedShare.x;
            }
            // The left and right edge are shortened in the same way. But the centre is squeezed instead, because it may have a
            // gradient from top to bottom, which must stay complete.
            if (isInMiddleRow && !isInMiddleColumn) {
                lowShare.y += skippedShare.y;
                highShare.y -= skippedShare.y;
            }
            const Vector2 scale = (highShare - lowShare) / (high - low);   // how much of the picture one unit shows
            DrawPart(sprite, {from, to - from}, {lowShare + (from - low) * scale, (to - from) * scale}, tint);
        }
    }
}

// Fills a rectangle with copies of a picture, like a floor with tiles. Begins at the lower left. The last row and column are cut
// off where the rectangle ends.
void Batch::DrawTiled(const Sprite* sprite, Rect place, Color tint) {
    if (!sprite) return Draw(/*sprite=*/nullptr, place, tint);   // a plain rectangle
    const Vector2 count = place.size / glm::max(sprite->size, Vector2(1));   // for example 3.5 copies side by side
    for (int row = 0; row < count.y; ++row) {
        for (int column = 0; column < count.x; ++column) {
            const Vector2 shownShare = glm::min(Vector2(1), count - Vector2(column, row));   // less than 1 if the copy is cut off
            const Rect copy = {place.min + sprite->size * Vector2(column, row), sprite->size * shownShare};
            DrawPart(*sprite, copy, {{0, 0}, shownShare}, tint);
        }
    }
}

// Draws a part of a picture so that it fills `place`. Coordinates in the picture go from 0 to 1. What is behind its opaque areas
// needn't be drawn.
void Batch::DrawPart(const Sprite& sprite, Rect place, Rect part, Color tint) {
    const Vector2 low = place.min, high = place.GetMax(), from = part.min, to = part.GetMax();
    std::array corners = {MakeVertex(sprite, low, from, tint),
                          MakeVertex(sprite, {high.x, low.y}, {to.x, from.y}, tint), MakeVertex(sprite, high, to, tint),
                          MakeVertex(sprite, {low.x, high.y}, {from.x, to.y}, tint)};
    const bool isVisible = AddPolygon(sprite, corners);
    const bool isTintOpaque = corners[0].color[3] == 255;   // all corners have the same tint
    if (isVisible && isTintOpaque) AddOpaqueAreas(sprite, place, part);
}

// Draws a part of a picture with any convex shape, for example a rotated particle. Corners after the eighth are ignored.
void Batch::DrawPolygon(const Sprite* sprite, std::span<const Corner> corners) {
    const Sprite& shown = OrPlain(sprite);
    std::array<Vertex, 8> polygon;
    const std::size_t count = std::min(corners.size(), polygon.size());
    for (std::size_t i = 0; i < count; ++i)
        polygon[i] = MakeVertex(shown, corners[i].position, corners[i].positionInPicture, corners[i].tint);
    AddPolygon(shown, {polygon.data(), count});
}

void Batch::DrawTriangles(const Sprite* sprite, std::span<const Corner> corners) {
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) DrawPolygon(sprite, corners.subspan(i, 3));
}

// Returns a corner of a polygon, with everything that the graphics card needs to know about it. `position` is in the graphic's own
// units. `positionInPicture` goes from 0 to 1.
Batch::Vertex Batch::MakeVertex(const Sprite& sprite, Vector2 position, Vector2 positionInPicture, Color tint) const {
    return {.position = toView * Vector3(position, 1),
            .depth = depth,
            .uv = sprite.area.min + sprite.area.size * positionInPicture,
            .positionInPicture = positionInPicture,
            .maskUv = {0, 0},   // set by AddPolygon()
            .color = Pack(color * tint)};
}

// Returns a point on the edge between two corners, where a polygon is cut off. `t` goes from 0 (this corner) to 1 (the other one).
Batch::Vertex Batch::Vertex::MixWith(const Vertex& other, float t) const {
    Vertex between = *this;
    between.position = glm::mix(position, other.position, t);
    between.uv = glm::mix(uv, other.uv, t);
    between.positionInPicture = glm::mix(positionInPicture, other.positionInPicture, t);
    for (int part = 0; part < 4; ++part) between.color[part] += int((other.color[part] - color[part]) * t);
    return between;
}

bool Batch::Vertex::LooksLike(const Vertex& other) const {   // ignores the depth
    return position == other.position && uv == other.uv && positionInPicture == other.positionInPicture && maskUv == other.maskUv &&
           color == other.color;
}

// Everything on the screen consists of polygons, for example a rectangle for each picture. Adds a convex polygon to this batch,
// without the parts that masks hide. Returns false if nothing of it is visible.
bool Batch::AddPolygon(const Sprite& sprite, std::span<const Vertex> corners) {
    ClippedPolygon<Vertex> visiblePart(corners);
    if (clip) {
        for (const Vector3 edgeOfMask : clip->lines) visiblePart.Cut(edgeOfMask);
    }
    corners = visiblePart.GetCorners();
    Box box;
    for (const Vertex& corner : corners) box.AddPoint(corner.position);
    const Box screen{Vector2(-1), Vector2(1)};   // on both axes, the screen goes from -1 to 1
    const bool isVisible = corners.size() >= 3 && box.Overlaps(screen);   // no corners are left if masks hide everything
    if (!isVisible) return false;

    Run& run = GetRun(sprite);   // triangles that are drawn together, because they have the same texture and material
    run.box.Add(box);
    const std::size_t first = vertices.size();
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    run.indexCount += AddTriangles(first);
    if (run.state.mask) FindPlacesInMask(std::span(vertices).subspan(first));
    return true;
}

// The graphics card can only draw triangles. So this function divides the last polygon in `vertices` into triangles, and adds the
// numbers of their corners to `indices`. `first` is the polygon's first corner. Returns how many indices were added.
int Batch::AddTriangles(std::size_t first) {
    const std::size_t countBefore = indices.size();
    for (std::size_t i = first + 2; i < vertices.size(); ++i) {
        // 16 bits are enough for an index, because the renderer begins another batch when this one IsFull().
        for (const std::size_t corner : {first, i - 1, i}) indices.push_back(static_cast<std::uint16_t>(corner));
    }
    return static_cast<int>(indices.size() - countBefore);
}

// Masks can have the shape of a picture. The graphics card then needs to know for each corner of a polygon where it is in that
// picture, or rather in the texture that contains it.
void Batch::FindPlacesInMask(std::span<Vertex> corners) const {
    const Rect shape = clip->shape->area;   // the place of the picture in its texture
    for (Vertex& corner : corners) {
        const Vector2 positionInShape = clip->toShape * Vector3(corner.position, 1);   // 0 to 1
        corner.maskUv = shape.min + shape.size * positionInShape;
    }
}

// Called for each picture that is drawn. Finds its opaque areas on the screen, because the graphics card needn't draw what is
// behind them. `place` is a rectangle in the graphic's own units. `part` is the part of the picture that fills this rectangle.
// Positions in the picture go from 0 to 1.
void Batch::AddOpaqueAreas(const Sprite& sprite, Rect place, Rect part) {
    if (isLowest || sprite.opaqueAreas.empty()) return;   // nothing is behind the lowest graphic
    const bool mayBeTransparent = material || (clip && clip->shape);
    if (mayBeTransparent) return;   // the material's shader, or the shape of a mask, can make opaque pixels transparent

    const Vector2 right = toView[0] * viewPixels / 2.0f, up = toView[1] * viewPixels / 2.0f;   // one unit of the graphic, in pixels
    const bool isSkewed = std::abs(glm::dot(right, up)) > 0.01f * glm::length(right) * glm::length(up);
    if (isSkewed) return;   // the sizes below are only right if the picture is a rectangle on the screen
    const Vector2 pictureSize = Vector2(glm::length(right), glm::length(up)) * glm::abs(place.size) / part.size;   // in pixels
    const Vector2 margin = GetOpaqueMargin(sprite, pictureSize);

    const auto toScreen = [&](Vector2 positionInPicture) {
        return toView * Vector3(place.min + place.size * (positionInPicture - part.min) / part.size, 1);
    };
    for (const Rect& area : sprite.opaqueAreas) {
        // Only a part of the picture may be drawn. The edges of the area don't count, because they are blended with the background.
        const Vector2 low = glm::max(area.min, part.min) + margin;
        const Vector2 high = glm::min(area.GetMax(), part.GetMax()) - margin;
        const Vector2 areaSize = (high - low) * pictureSize;
        // This is also false if the picture has the size 0, because `areaSize` is NaN then.
        const bool isLargeEnough = areaSize.x >= minOpaqueSize && areaSize.y >= minOpaqueSize;
        if (!isLargeEnough) continue;
        AddOpaqueArea(std::array{toScreen(low), toScreen({high.x, low.y}), toScreen(high), toScreen({low.x, high.y})});
    }
}

// Adds an opaque rectangle to `opaqueTriangles`, without the parts that masks hide. What is behind these triangles needn't be
// drawn. Masks have soft edges, so the triangles end some pixels before them.
void Batch::AddOpaqueArea(std::span<const Vector2, 4> rectangle) {
    const std::array<Point, 4> whole = {{{rectangle[0]}, {rectangle[1]}, {rectangle[2]}, {rectangle[3]}}};
    ClippedPolygon<Point> visiblePart(whole);
    if (clip) {
        for (const Vector3 line : clip->lines) {
            // A polygon with too many corners can't be cut any more. The mask may hide a part of it, so it doesn't count as opaque.
            if (visiblePart.IsFull()) return;
            visiblePart.Cut(MoveInwards(line, opaqueMarginInPixels, viewPixels));
        }
    }
    const std::span<const Point> corners = visiblePart.GetCorners();
    for (std::size_t i = 2; i < corners.size(); ++i) {
        for (const std::size_t corner : {std::size_t(0), i - 1, i}) {
            opaqueTriangles.emplace_back(corners[corner].position, depth);
        }
    }
}

// Returns the run to which the graphic's next triangles belong. A run consists of triangles that the graphics card can draw
// together, because they have the same texture, mask and material. Each graphic has its own runs, which are compared with the last
// frame to find out what has changed.
Batch::Run& Batch::GetRun(const Sprite& sprite) {
    const State state{.texture = sprite.texture.get(),
                      .mask = clip && clip->shape ? clip->shape->texture.get() : nullptr,
                      .material = material,
                      .sprite = isBoundToSprite ? &sprite : nullptr};   // only some shaders need to know the picture
    const bool isFirstRun = std::exchange(isNewGraphic, false);
    const bool canContinue = !isFirstRun && runs.back().state == state;
    if (canContinue) return runs.back();

    state.texture->MarkShown();   // textures that weren't shown for a long time may be unloaded
    if (state.mask) state.mask->MarkShown();
    return runs.emplace_back(Run{.state = state,
                                 .firstIndex = static_cast<int>(indices.size()),
                                 .owner = owner,
                                 .lookHash = HashLook(state),
                                 .isMovingDecoration = isMovingDecoration});
}

// Returns a hash of everything that decides how triangles look, except for their corners. It is compared with the last frame, to
// find out which parts of the screen must be drawn again.
std::uint64_t Batch::HashLook(const State& state) {
    std::uint64_t look = state.texture->GetSerial();
    if (state.mask) look = Mix(look, state.mask->GetSerial());
    if (state.material) look = Mix(look, state.material->GetLook());
    if (state.sprite) {   // the shader reads the whole area of the sprite, not only the pixel that it draws
        const Rect area = state.sprite->area;
        for (const float part : {area.min.x, area.min.y, area.size.x, area.size.y}) {
            look = Mix(look, std::bit_cast<std::uint32_t>(part));
        }
    }
    return look;
}

// Returns whether a box overlaps anything that the draw call draws.
bool Batch::Touches(const Call& call, const Box& box) const {
    if (!call.box.Overlaps(box)) return false;
    for (int at = call.firstRun; at >= 0; at = runs[at].nextInCall) {
        if (runs[at].box.Overlaps(box)) return true;
    }
    return false;
}

// Called when all graphics are collected, before they are drawn. Each draw call takes time, so this function combines graphics with
// the same texture and material into one call, where that is possible. For example, a row of buttons with texts needs only two
// calls: one for all buttons, and one for all texts.
void Batch::Finish() {
    for (int i = 0; i < static_cast<int>(runs.size()); ++i) {
        if (runs[i].mustBeDrawn) AddToCalls(i);
    }
    // A call can only draw triangles that follow each other. So their indices are copied in the order of the calls.
    indicesOfCalls.clear();
    for (Call& call : calls) {
        call.firstIndex = static_cast<int>(indicesOfCalls.size());
        for (int at = call.firstRun; at >= 0; at = runs[at].nextInCall) {
            const auto first = indices.begin() + runs[at].firstIndex;
            indicesOfCalls.insert(indicesOfCalls.end(), first, first + runs[at].indexCount);
        }
        call.indexCount = static_cast<int>(indicesOfCalls.size()) - call.firstIndex;
    }
}

// A run consists of triangles with the same texture and material. Adds it to an earlier draw call if possible, or to a new one.
void Batch::AddToCalls(int runIndex) {
    const Run& run = runs[runIndex];
    for (Call& call : calls | std::views::reverse) {
        const bool canJoin = call.state == run.state;
        if (canJoin) {
            call.box.Add(run.box);
            runs[call.lastRun].nextInCall = runIndex;
            call.lastRun = runIndex;
            return;
        }
        const bool isInFrontOfCall = Touches(call, run.box);
        if (isInFrontOfCall) break;   // the run must be drawn after this call, so it can't join an earlier one
    }
    calls.push_back({.state = run.state,
                     .box = run.box,
                     .firstRun = runIndex,
                     .lastRun = runIndex,
                     .firstIndex = 0,   // Finish() sets this and `indexCount` when it knows all runs of the call
                     .indexCount = 0});
}

}  // namespace Engine
