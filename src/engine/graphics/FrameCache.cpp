#include "engine/graphics/FrameCache.h"

#include "engine/graphics/Texture.h"

namespace Engine {
namespace {

constexpr int cellSize = 8;                // pixels
constexpr float maxChangedShare = 0.6f;    // if more cells have changed, it is faster to draw everything
constexpr int framesAfterManyChanges = 3;  // so many frames are drawn completely, including the one with the changes
constexpr std::size_t searchLength = 64;   // to find a graphic in the last frame, at most this many runs are searched

// Returns whether two triangles form a rectangle that isn't rotated.
bool IsUprightRectangle(std::span<const Vector3, 6> corners) {
    const Vector3 corner = corners[0], opposite = corners[2];
    return corners[1] == Vector3(opposite.x, corner.y, corner.z) && corners[3] == corner && corners[4] == opposite &&
           corners[5] == Vector3(corner.x, opposite.y, corner.z);
}

}  // namespace

// Called in each frame before it is drawn. Compares it with the last frame, because only the areas of the screen that have changed
// are drawn again. Returns false if it is faster to draw everything, because much has changed in this frame or shortly before.
bool FrameCache::Compare(std::span<Batch> batches, Color newBackground, Vector2 newSize) {
    const bool hasNewSize = newSize != size, hasNewBackground = newBackground != background;
    size = newSize;
    background = newBackground;
    if (hasNewSize || !picture) CreatePicture();
    cells.assign(columns * rows, 0);   // the screen is divided into small cells; 1 means that a cell has changed
    changedCells = 0;
    hasMoreThanDecorationChanged = false;   // decoration: things that always move a little, such as lanterns in the wind
    FindCovers(batches, coverDepths);       // changes behind something opaque can't be seen, so they don't count
    CompareAll(batches);

    // After a frame with many changes, the next ones will probably change as much. So this frame and the next two are drawn
    // completely.
    if (hasNewSize || hasNewBackground || IsMostlyNew()) completeFrames = framesAfterManyChanges;
    const bool isDrawnCompletely = completeFrames > 0, isLastCompleteFrame = completeFrames == 1;
    if (isDrawnCompletely) {
        --completeFrames;
        std::ranges::fill(cells, 1);           // marks the whole screen as changed
        hasMoreThanDecorationChanged = true;   // so TryToReuseFrame() can't skip this frame
    }
    for (Batch& batch : batches) ChooseRunsToDraw(batch);
    // While several complete frames follow each other, they are drawn directly to the screen, which is faster. But the last one is
    // drawn into `picture`, like any changes, so that the frames after it can add theirs.
    if (isDrawnCompletely && !isLastCompleteFrame) return false;
    FindAreas();
    return true;
}

// Creates the picture that keeps the last frame, and divides the screen into small cells, which are compared with that frame.
void FrameCache::CreatePicture() {
    columns = (static_cast<int>(size.x) + cellSize - 1) / cellSize;
    rows = (static_cast<int>(size.y) + cellSize - 1) / cellSize;
    picture = std::make_shared<Texture>(static_cast<int>(size.x), static_cast<int>(size.y));
    picture->SetExact();   // no filtering, because the picture has the same size as the screen
    constexpr float farthestDepth = 1;
    lastCoverDepths.assign(columns * rows, farthestDepth);   // the last frame had nothing opaque that could hide changes
}

// Returns true if this frame needn't be drawn. To save energy, that is also true for every second frame in which only decoration
// moves, such as lanterns in the wind (see Drifting).
bool FrameCache::TryToReuseFrame() {
    if (areas.empty()) return true;
    hasStayed = !hasMoreThanDecorationChanged && !hasStayed;
    return hasStayed;
}

// Called after a frame was drawn, to compare the next frame with it. The renderer gets the batches of the frame before, to reuse
// their memory.
void FrameCache::Keep(std::vector<Batch>& batches, std::size_t count) {
    std::swap(last, batches);
    std::swap(lastCoverDepths, coverDepths);
    lastCount = count;
    lastChangeCount = Texture::GetChangeCount();
}

bool FrameCache::IsMostlyNew() const {
    return static_cast<float>(changedCells) > maxChangedShare * static_cast<float>(cells.size());
}

// Marks all cells of the screen that have changed since the last frame. The graphics of both frames are compared in their order,
// from back to front. For example, the last frame had the graphics A, B and C, and this one has A, C and D. Then B has disappeared,
// and D is new, so the areas of both have changed. A and C have only changed where they look different.
//
// Changes behind something opaque don't count. `coverDepths` and `lastCoverDepths` say for each cell how far away the nearest
// opaque picture is, in this frame and in the last one.
void FrameCache::CompareAll(std::span<const Batch> batches) {
    std::vector<GraphicPart> lastParts;
    for (const Batch& batch : std::span(last).first(lastCount)) {
        for (const Batch::Run& run : batch.runs) lastParts.push_back({&batch, &run});
    }
    std::size_t next = 0;   // the first of `lastParts` that isn't compared yet
    for (const Batch& batch : batches) {
        for (const Batch::Run& run : batch.runs) {
            if (IsMostlyNew()) return;   // the whole screen will be drawn, so the rest doesn't matter
            const auto samePart = FindPartOf(run.owner, lastParts, next);
            if (!samePart) {   // the graphic is new, or was further back in the last frame
                MarkRun({&batch, &run}, coverDepths);
                continue;
            }
            // The graphics between have disappeared, or are now further in front.
            for (; next < *samePart; ++next) MarkRun(lastParts[next], lastCoverDepths);
            CompareRuns(lastParts[*samePart], {&batch, &run});
            ++next;
        }
    }
    for (; next < lastParts.size(); ++next) MarkRun(lastParts[next], lastCoverDepths);   // these graphics have disappeared
}

// Returns the index of the next part that belongs to a graphic, beginning with the index `first`. To save time, it only searches
// the next 64 parts. The result is empty if there is none.
std::optional<std::size_t> FrameCache::FindPartOf(const void* graphic, std::span<const GraphicPart> parts, std::size_t first) {
    const std::size_t end = std::min(first + searchLength, parts.size());
    for (std::size_t i = first; i < end; ++i) {
        if (parts[i].run->owner == graphic) return i;
    }
    return {};
}

// Compares a part of a graphic with the same part in the last frame, and marks the cells of the screen where it looks different.
// Each triangle is compared, because often only a few particles of a graphic have moved.
void FrameCache::CompareRuns(GraphicPart before, GraphicPart now) {
    const int countBefore = before.run->indexCount, countNow = now.run->indexCount;   // three for each triangle
    const bool hasSameLook =   // except for the corners of its triangles
        before.run->lookHash == now.run->lookHash && countBefore == countNow && !HasNewPixels(now, lastChangeCount);
    const auto isSameTriangle = [&](int first) {
        for (int corner = first; corner < first + 3; ++corner) {
            if (!before.GetCorner(corner).LooksLike(now.GetCorner(corner))) return false;
        }
        return true;
    };
    for (int i = 0; i < std::max(countBefore, countNow); i += 3) {
        if (hasSameLook && isSameTriangle(i)) continue;
        // The screen has changed where the triangle was, and where it is now.
        if (i < countBefore) MarkTriangle(before, i, lastCoverDepths);
        if (i < countNow) MarkTriangle(now, i, coverDepths);
    }
}

// A texture can have many pictures, and change while the game runs. For example, an unused letter is replaced with another one.
// Returns true if the texture has changed in the area that this part of a graphic shows.
bool FrameCache::HasNewPixels(GraphicPart part, int earlierChangeCount) {
    const Batch::State& state = part.run->state;
    if (state.mask && state.mask->HasChangedSince(earlierChangeCount)) return true;
    if (!state.texture->HasChangedSince(earlierChangeCount)) return false;   // usually, so there is no need to find the area
    Vector2 min(1), max(0);
    for (int i = 0; i < part.run->indexCount; ++i) {
        const Vector2 uv = part.GetCorner(i).uv;
        min = glm::min(min, uv);
        max = glm::max(max, uv);
    }
    return state.texture->HasChangedSince(earlierChangeCount, {min, max - min});
}

// The screen is divided into small cells, and only those that have changed are drawn again. Changes behind an opaque picture don't
// count, because the player can't see them. So this function stores in `depths` how far away the nearest opaque picture is in each
// cell. A batch is a group of pictures that are drawn together.
void FrameCache::FindCovers(std::span<const Batch> batches, Covers& depths) const {
    constexpr float farthestDepth = 1;   // stays in cells that no opaque picture covers
    depths.assign(cells.size(), farthestDepth);
    for (const Batch& batch : batches) {
        // Most opaque pictures are rectangles: two triangles with three corners each. Other shapes are ignored. Their triangles are
        // in the same list, so a rectangle can begin with any triangle.
        const std::span<const Vector3> corners = batch.opaqueTriangles;
        for (std::size_t i = 0; i + 6 <= corners.size(); i += 3) {
            const auto twoTriangles = corners.subspan(i).first<6>();
            if (IsUprightRectangle(twoTriangles)) CoverCells(twoTriangles, depths);
        }
    }
}

// The screen is divided into cells. Stores the depth of an opaque rectangle in all cells that it covers completely. Cells that
// something nearer covers keep their smaller depth.
void FrameCache::CoverCells(std::span<const Vector3, 6> rectangle, Covers& depths) const {
    const auto toCells = [this](Vector2 inView) { return (inView + 1.0f) / 2.0f * size / float(cellSize); };   // the view: -1 to 1
    const Vector2 corner = rectangle[0], oppositeCorner = rectangle[2];
    const Vector2 low = toCells(glm::min(corner, oppositeCorner)), high = toCells(glm::max(corner, oppositeCorner));
    const Vector2 cellCount(columns, rows);
    const glm::ivec2 first = glm::clamp(glm::ceil(low), Vector2(0), cellCount);
    const glm::ivec2 end = glm::clamp(glm::floor(high), Vector2(0), cellCount);
    for (int row = first.y; row < end.y; ++row) {
        for (int column = first.x; column < end.x; ++column) {
            float& nearestDepth = depths[row * columns + column];
            nearestDepth = std::min(nearestDepth, rectangle[0].z);
        }
    }
}

void FrameCache::MarkRun(GraphicPart part, const Covers& nearestOpaque) {
    for (int i = 0; i < part.run->indexCount; i += 3) MarkTriangle(part, i, nearestOpaque);
}

// Called for a triangle that has appeared, changed or disappeared. Marks the cells of the screen that it covers as changed, except
// where something opaque hides it. `nearestOpaque` says for each cell how far away the nearest opaque picture is. The triangle
// belongs to `part`, and its first corner has the index `firstCorner` there.
void FrameCache::MarkTriangle(GraphicPart part, int firstCorner, const Covers& nearestOpaque) {
    Batch::Box box;
    for (int i = firstCorner; i < firstCorner + 3; ++i) box.AddPoint(part.GetCorner(i).position);
    const float depth = part.batch->GetDepth(*part.run);
    const auto [left, bottom, right, top] = FindCells(box);
    for (int row = bottom; row <= top; ++row) {
        for (int cell = row * columns + left; cell <= row * columns + right; ++cell) {
            const bool isHidden = depth > nearestOpaque[cell];
            if (isHidden) continue;
            // If only decoration moves, such as lanterns in the wind, the screen is drawn less often.
            if (!part.run->isMovingDecoration) hasMoreThanDecorationChanged = true;
            std::uint8_t& hasCellChanged = cells[cell];
            if (!hasCellChanged) ++changedCells;
            hasCellChanged = 1;
        }
    }
}

// The screen is divided into small cells. Returns the range of cells that a box touches. The coordinates of the box go from -1 to 1
// on the screen.
FrameCache::Cells FrameCache::FindCells(const Batch::Box& box) const {
    const Vector2 lastCell(columns - 1, rows - 1);
    const auto findCell = [&](Vector2 place, float marginInPixels) {
        const Vector2 pixel = (place + 1.0f) / 2.0f * size + marginInPixels;
        return glm::ivec2(glm::clamp(glm::floor(pixel / float(cellSize)), Vector2(0), lastCell));
    };
    // The box is enlarged by one pixel on each side, because the graphics card may round its edges to the next pixel.
    const glm::ivec2 from = findCell(box.min, -1), to = findCell(box.max, 1);
    return {from.x, from.y, to.x, to.y};
}

// Returns whether a box touches any cell that has changed.
bool FrameCache::TouchesChangedCell(const Batch::Box& box) const {
    const auto [left, bottom, right, top] = FindCells(box);
    for (int row = bottom; row <= top; ++row) {
        const auto firstInRow = cells.begin() + row * columns;
        const auto begin = firstInRow + left, end = firstInRow + right + 1;
        if (std::find(begin, end, 1) != end) return true;
    }
    return false;
}

// Returns whether opaque areas hide everything that is drawn within a box. `depth` says how far away it is: 1 is the furthest.
bool FrameCache::IsHidden(const Batch::Box& box, float depth) const {
    const auto isVisible = [depth](float nearestOpaque) { return depth <= nearestOpaque; };   // in one cell of the screen
    const auto [left, bottom, right, top] = FindCells(box);
    for (int row = bottom; row <= top; ++row) {
        const auto firstInRow = coverDepths.begin() + row * columns;
        if (std::any_of(firstInRow + left, firstInRow + right + 1, isVisible)) return false;
    }
    return true;
}

// Only the cells of the screen that have changed are drawn again. So this function skips all parts of graphics that don't touch
// such a cell, or that something opaque hides.
void FrameCache::ChooseRunsToDraw(Batch& batch) const {
    for (Batch::Run& run : batch.runs) {
        run.mustBeDrawn = TouchesChangedCell(run.box) && !IsHidden(run.box, batch.GetDepth(run));
    }
    RemoveUselessCovers(batch.opaqueTriangles);
}

// `opaqueTriangles` are the opaque areas of pictures: three corners for each triangle. The graphics card gets them first, so that
// it can skip what is behind them. Removes those that are useless: the screen hasn't changed there, so nothing is drawn, or
// something nearer hides them.
void FrameCache::RemoveUselessCovers(std::vector<Vector3>& opaqueTriangles) const {
    std::size_t keptCorners = 0;
    for (std::size_t first = 0; first < opaqueTriangles.size(); first += 3) {
        Batch::Box box;
        for (std::size_t i = first; i < first + 3; ++i) box.AddPoint(opaqueTriangles[i]);
        const float depth = opaqueTriangles[first].z;
        const bool isUseless = !TouchesChangedCell(box) || IsHidden(box, depth);
        if (isUseless) continue;
        for (std::size_t i = first; i < first + 3; ++i) opaqueTriangles[keptCorners++] = opaqueTriangles[i];
    }
    opaqueTriangles.resize(keptCorners);
}

// Combines the cells of the screen that have changed into rectangles, which are then drawn again.
void FrameCache::FindAreas() {
    areas.clear();
    for (int row = 0; row < rows; ++row) {
        const auto begin = cells.begin() + row * columns, end = begin + columns;
        auto from = std::find(begin, end, 1);   // the first cell that has changed
        while (from != end) {
            const auto to = std::find(from, end, 0);   // the next cell that hasn't
            AddArea({.x = static_cast<int>(from - begin) * cellSize,
                     .y = row * cellSize,
                     .width = static_cast<int>(to - from) * cellSize,
                     .height = cellSize});
            from = std::find(to, end, 1);
        }
    }
}

// Adds a row of cells to the areas that are drawn again. If there is already an area just below, and equally wide, it grows
// instead, so that there are fewer areas.
void FrameCache::AddArea(const Gpu::Area& area) {
    const auto below = std::ranges::find_if(areas, [&](const Gpu::Area& each) {
        return each.x == area.x && each.width == area.width && each.y + each.height == area.y;
    });
    if (below != areas.end()) {
        below->height += area.height;
    } else {
        areas.push_back(area);
    }
}

}  // namespace Engine
