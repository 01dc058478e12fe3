#include "engine/graphics/FrameCache.h"

#include <optional>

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

// Compares a new frame with the last one, to find out which areas of the screen must be drawn again. The screen is divided into
// small cells for that. `coverDepths` has the depth of the nearest opaque area in each cell: changes behind it can't be seen.
// Returns false if it is faster to draw everything, because much has changed in this frame or shortly before.
bool FrameCache::Compare(std::span<Batch> batches, Color newBackground, Vector2 newSize) {
    const bool hasNewSize = newSize != size, hasNewBackground = newBackground != background;
    size = newSize;
    background = newBackground;
    if (hasNewSize || !picture) {
        columns = (static_cast<int>(size.x) + cellSize - 1) / cellSize;
        rows = (static_cast<int>(size.y) + cellSize - 1) / cellSize;
        picture = std::make_shared<Texture>(static_cast<int>(size.x), static_cast<int>(size.y));
        picture->SetExact();
        lastCoverDepths.assign(columns * rows, /*depth=*/1);   // nothing is covered yet
    }
    cells.assign(columns * rows, 0);
    changedCells = 0;
    hasMoreThanDecorationChanged = false;   // decoration: things that always move a little, such as lanterns in the wind
    FindCovers(batches, coverDepths);
    CompareAll(batches);

    // After a frame with many changes, the next ones will probably change as much. So this frame and the next two are drawn
    // completely. `completeFrames` counts them down.
    if (hasNewSize || hasNewBackground || IsMostlyNew()) completeFrames = framesAfterManyChanges;
    const bool isDrawnCompletely = completeFrames > 0, isLastCompleteFrame = completeFrames == 1;
    if (isDrawnCompletely) {
        --completeFrames;
        std::ranges::fill(cells, 1);           // marks the whole screen as changed
        hasMoreThanDecorationChanged = true;   // so TryToReuseFrame() can't skip this frame
    }
    for (Batch& batch : batches) ChooseRunsToDraw(batch);
    // It is faster to draw a complete frame directly to the screen. Only the last one is drawn into `picture`, so that later frames
    // can add their changes to it.
    if (isDrawnCompletely && !isLastCompleteFrame) return false;
    FindAreas();
    return true;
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

// Marks all cells of the screen that have changed since the last frame. Both frames consist of runs, which are parts of graphics,
// from back to front. Each run is compared with the next run of the same graphic in the last frame. If a graphic is only in one of
// the frames, or in a different order, its whole area has changed. Stops as soon as most of the picture has changed.
//
// Changes behind something opaque don't count. `coverDepths` and `lastCoverDepths` have the depth of the nearest opaque area in
// each cell, for the new frame and the last one.
void FrameCache::CompareAll(std::span<const Batch> batches) {
    std::vector<Seen> lastRuns;
    for (const Batch& batch : std::span(last).first(lastCount)) {
        for (const Batch::Run& run : batch.runs) lastRuns.push_back({&batch, &run});
    }
    std::size_t next = 0;   // the first of `lastRuns` that isn't compared yet
    // Returns an index in `lastRuns`. Empty if the graphic is new, or was further back in the last frame.
    const auto findNextRunOf = [&](const void* graphic) -> std::optional<std::size_t> {
        const std::size_t end = std::min(next + searchLength, lastRuns.size());
        for (std::size_t i = next; i < end; ++i) {
            if (lastRuns[i].run->owner == graphic) return i;
        }
        return {};
    };
    for (const Batch& batch : batches) {
        for (const Batch::Run& run : batch.runs) {
            if (IsMostlyNew()) return;
            const auto lastRun = findNextRunOf(run.owner);
            if (!lastRun) {
                MarkRun({&batch, &run}, coverDepths);
                continue;
            }
            // The graphics between have disappeared, or are now further in front.
            for (; next < *lastRun; ++next) MarkRun(lastRuns[next], lastCoverDepths);
            CompareRuns(lastRuns[*lastRun], {&batch, &run});
            ++next;
        }
    }
    for (; next < lastRuns.size(); ++next) MarkRun(lastRuns[next], lastCoverDepths);
}

// Compares a part of a graphic with the same part in the last frame, and marks the cells that have changed. Compares each triangle,
// because often only a few particles of an emitter have moved. Changes behind opaque areas don't count.
void FrameCache::CompareRuns(Seen before, Seen now) {
    const int countBefore = before.run->indexCount, countNow = now.run->indexCount;   // three for each triangle
    const bool hasSameLook =
        before.run->lookHash == now.run->lookHash && countBefore == countNow && !HasNewPixels(now, lastChangeCount);
    const auto isSameTriangle = [&](int first) {
        for (int corner = first; corner < first + 3; ++corner) {
            if (!before.GetCorner(corner).LooksLike(now.GetCorner(corner))) return false;
        }
        return true;
    };
    for (int i = 0; i < std::max(countBefore, countNow); i += 3) {
        if (hasSameLook && isSameTriangle(i)) continue;
        if (i < countBefore) MarkTriangle(before, i, lastCoverDepths);
        if (i < countNow) MarkTriangle(now, i, coverDepths);
    }
}

// Returns true if the texture has changed in the area that is drawn. For example, an unused letter may have been
// replaced with another one.
bool FrameCache::HasNewPixels(Seen part, int earlierChangeCount) {
    const Batch::State& state = part.run->state;
    if (state.mask && state.mask->HasChangedSince(earlierChangeCount)) return true;
    if (!state.texture->HasChangedSince(earlierChangeCount)) return false;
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

void FrameCache::MarkRun(Seen part, const Covers& nearestOpaque) {
    for (int i = 0; i < part.run->indexCount; i += 3) MarkTriangle(part, i, nearestOpaque);
}

// Marks the cells that a triangle covers as changed, except where it is hidden behind something opaque. The triangle belongs to
// `part`, which is a part of a graphic. `nearestOpaque` has the depth of the nearest opaque area in each cell.
void FrameCache::MarkTriangle(Seen part, int firstIndex, const Covers& nearestOpaque) {
    Batch::Box box;
    for (int i = firstIndex; i < firstIndex + 3; ++i) box.AddPoint(part.GetCorner(i).position);
    const float depth = part.batch->GetDepth(*part.run);
    const auto [left, bottom, right, top] = FindCells(box);
    for (int row = bottom; row <= top; ++row) {
        for (int cell = row * columns + left; cell <= row * columns + right; ++cell) {
            const bool isHidden = depth > nearestOpaque[cell];
            if (isHidden) continue;
            if (!part.run->isMovingDecoration) hasMoreThanDecorationChanged = true;
            std::uint8_t& hasCellChanged = cells[cell];
            if (!hasCellChanged) ++changedCells;
            hasCellChanged = 1;
        }
    }
}

// Returns the range of cells that a box touches. The box is in the camera's view, from -1 to 1. It is enlarged by one pixel on each
// side, because edges may be rounded to the next pixel.
FrameCache::Cells FrameCache::FindCells(const Batch::Box& box) const {
    const Vector2 lastCell(columns - 1, rows - 1);
    const auto findCell = [&](Vector2 place, float margin) {
        const Vector2 pixel = (place + 1.0f) / 2.0f * size + margin;
        return glm::ivec2(glm::clamp(glm::floor(pixel / float(cellSize)), Vector2(0), lastCell));
    };
    const glm::ivec2 from = findCell(box.min, -1), to = findCell(box.max, 1);
    return {from.x, from.y, to.x, to.y};
}

// Returns whether a box touches any cell that has changed.
bool FrameCache::Touches(const Batch::Box& box) const {
    const auto [left, bottom, right, top] = FindCells(box);
    for (int row = bottom; row <= top; ++row) {
        const auto firstInRow = cells.begin() + row * columns;
        const auto begin = firstInRow + left, end = firstInRow + right + 1;
        if (std::find(begin, end, 1) != end) return true;
    }
    return false;
}

// Returns whether opaque areas hide everything that is drawn within a box at this depth.
bool FrameCache::IsHidden(const Batch::Box& box, float depth) const {
    const auto [left, bottom, right, top] = FindCells(box);
    for (int row = bottom; row <= top; ++row) {
        const auto first = coverDepths.begin() + row * columns;
        if (std::any_of(first + left, first + right + 1, [&](float cover) { return cover >= depth; })) return false;
    }
    return true;
}

// Decides which runs (parts of graphics) of a batch must be drawn: those that touch a changed cell and aren't hidden. The opaque
// triangles let the graphics card skip what is behind them. So they are only kept if they touch a changed cell and aren't hidden.
void FrameCache::ChooseRunsToDraw(Batch& batch) const {
    for (Batch::Run& run : batch.runs) {
        run.mustBeDrawn = Touches(run.box) && !IsHidden(run.box, batch.GetDepth(run));
    }
    std::vector<Vector3>& opaqueTriangles = batch.opaqueTriangles;
    std::size_t count = 0;
    for (std::size_t i = 0; i < opaqueTriangles.size(); i += 3) {
        Batch::Box box;
        for (std::size_t corner = i; corner < i + 3; ++corner) box.AddPoint(opaqueTriangles[corner]);
        if (!Touches(box) || IsHidden(box, opaqueTriangles[i].z)) continue;
        for (std::size_t corner = i; corner < i + 3; ++corner) opaqueTriangles[count++] = opaqueTriangles[corner];
    }
    opaqueTriangles.resize(count);
}

// Combines changed cells into rectangles, which are then drawn again. In each row, cells side by side form a rectangle. If the
// rectangle below has the same width, it grows instead.
void FrameCache::FindAreas() {
    areas.clear();
    for (int row = 0; row < rows; ++row) {
        const auto begin = cells.begin() + row * columns, end = begin + columns;
        for (auto from = std::find(begin, end, 1); from != end;) {
            const auto to = std::find(from, end, 0);
            const Gpu::Area area = {static_cast<int>(from - begin) * cellSize, row * cellSize,
                                    static_cast<int>(to - from) * cellSize, cellSize};
            const auto below = std::ranges::find_if(areas, [&](const Gpu::Area& each) {
                return each.x == area.x && each.width == area.width && each.y + each.height == area.y;
            });
            if (below != areas.end()) {
                below->height += cellSize;
            } else {
                areas.push_back(area);
            }
            from = std::find(to, end, 1);
        }
    }
}

}  // namespace Engine
