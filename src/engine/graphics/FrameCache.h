#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/graphics/Batch.h"
#include "engine/graphics/Gpu.h"

namespace Engine {

// Keeps a copy of the last frame. The screen is divided into small cells, and only cells that have changed are drawn
// again. To find them, this class compares the vertices, textures and materials of both frames. If anything else can
// change what is drawn, it must be compared here, too. Otherwise the screen shows an outdated picture.
class FrameCache {
public:
    // Finds the areas that have changed. Returns false if it is faster to draw everything, because much has changed in
    // this frame or in the last few frames.
    bool Compare(std::span<Batch> batches, Color newBackground, Vector2 newSize);
    const std::vector<Gpu::Area>& GetAreas() const { return areas; }
    Texture& GetPicture() const { return *picture; }

    // Returns true if the window can keep showing the last frame, because nothing has changed. If only `Drifting`
    // objects have changed, this is true for every second frame.
    bool TryToReuseFrame();

    // Keeps the batches of this frame, so that the next frame can be compared with them.
    void Keep(std::vector<Batch>& batches, std::size_t count);

private:
    using Covers = std::vector<float>;
    struct GraphicPart {   // a run, which is a part of a graphic, and the batch to which it belongs
        const Batch* batch;
        const Batch::Run* run;

        const Batch::Vertex& GetCorner(int i) const { return batch->vertices[batch->indices[run->firstIndex + i]]; }
    };
    void CreatePicture();
    bool IsMostlyNew() const;
    void CompareAll(std::span<const Batch> batches);
    static std::optional<std::size_t> FindPartOf(const void* graphic, std::span<const GraphicPart> parts, std::size_t first);
    void CompareRuns(GraphicPart before, GraphicPart now);
    static bool HasNewPixels(GraphicPart part, int earlierChangeCount);
    struct Cells {
        int left, bottom, right, top;
    };
    Cells FindCells(const Batch::Box& box) const;
    void MarkRun(GraphicPart part, const Covers& nearestOpaque);
    void MarkTriangle(GraphicPart part, int firstCorner, const Covers& nearestOpaque);
    void FindCovers(std::span<const Batch> batches, Covers& depths) const;
    void CoverCells(std::span<const Vector3, 6> rectangle, Covers& depths) const;
    bool TouchesChangedCell(const Batch::Box& box) const;
    bool IsHidden(const Batch::Box& box, float depth) const;
    void ChooseRunsToDraw(Batch& batch) const;
    void RemoveUselessCovers(std::vector<Vector3>& opaqueTriangles) const;
    void FindAreas();
    void AddArea(const Gpu::Area& area);

    std::vector<Batch> last;
    std::size_t lastCount = 0;
    int lastChangeCount = 0;   // of textures, after the last frame
    Color background;
    Vector2 size = {0, 0};

    std::shared_ptr<Texture> picture;
    int completeFrames = 0;   // so many frames are still drawn completely, because much has changed shortly before
    int columns = 0, rows = 0;
    std::vector<std::uint8_t> cells;   // 1 if the cell has changed
    int changedCells = 0;
    bool hasMoreThanDecorationChanged = false;   // in this frame, which must then be drawn
    bool hasStayed = false;                      // whether the last frame with nothing but moving decoration was skipped
    Covers coverDepths, lastCoverDepths;         // for each cell: depth of the nearest opaque area that covers it
    std::vector<Gpu::Area> areas;
};

}  // namespace Engine
