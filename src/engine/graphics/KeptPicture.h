#pragma once

#include <span>
#include <vector>

#include "engine/graphics/Batch.h"
#include "engine/graphics/Gpu.h"

namespace Engine {

// What the screen showed last. Of the next frame only that is painted anew which differs, by the cells of a grid, and
// the rest is copied. So a picture may come from nothing that isn't compared here: the corners of all that is drawn, in
// their order, what each is painted with, and the pixels that have been written since.
class KeptPicture {
public:
    // Finds what must be painted in the picture. False if so much is new that the screen itself is better painted.
    bool Compare(std::span<Batch> batches, Color newBackground, Vector2 newSize);
    const std::vector<Gpu::Area>& GetAreas() const { return areas; }
    Texture& GetPicture() const { return *picture; }

    // Whether the window may go on showing the last frame: nothing has changed, or only what drifts by itself. The latter
    // holds for every second frame.
    bool TryToStay();

    // Ends the frame: the next is compared with these.
    void Keep(std::vector<Batch>& batches, std::size_t count);

private:
    using Covers = std::vector<float>;
    struct Seen {
        const Batch* batch;
        const Batch::Run* run;
    };
    bool IsMostlyNew() const;
    void CompareAll(std::span<const Batch> batches);
    void CompareRuns(Seen before, Seen now);
    static bool HasNewPixels(Seen seen, int since);
    struct Cells {
        int left, bottom, right, top;
    };
    Cells FindCells(const Batch::Box& box) const;
    void Mark(Seen seen, const Covers& over);
    void Mark(Seen seen, int firstIndex, const Covers& over);
    void FindCovers(std::span<const Batch> batches, Covers& covers) const;
    bool Touches(const Batch::Box& box) const;
    bool IsHidden(const Batch::Box& box, float depth) const;
    void ChooseWanted(Batch& batch) const;
    void FindAreas();

    std::vector<Batch> last;
    std::size_t lastCount = 0;
    int lastMoment = 0;
    Color background;
    Vector2 size = {0, 0};

    std::shared_ptr<Texture> picture;
    int framesUntilCalm = 0;   // the picture is outdated until then
    int columns = 0, rows = 0;
    std::vector<std::uint8_t> cells;   // 1: differs
    int changedCells = 0;
    bool hasMoreThanDrift = false, hasStayed = false;
    Covers covers, lastCovers;         // of each cell: the depth of the nearest solid part that fills it
    std::vector<Gpu::Area> areas;
};

}  // namespace Engine
