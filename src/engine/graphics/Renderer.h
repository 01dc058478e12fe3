#pragma once

#include "engine/graphics/Batch.h"
#include "engine/graphics/DisplayList.h"
#include "engine/graphics/FrameCache.h"

namespace Engine {

class Camera;

enum class Painting {
    IncludingHidden,   // everything, even behind opaque areas; tests check that the other modes result in the same picture
    Visible,           // everything that isn't hidden behind opaque areas
    ChangedAreas,      // the same as Visible, but only where the picture has changed since the last frame
    SaveEnergy,        // the same, but skips frames without changes, and every second frame if only decoration moves
};

// Draws what all cameras see. This only happens for a window or a screenshot: World::Step() doesn't draw anything by
// itself.
class Renderer {
public:
    // Draws to `screen`, or to the window if it is null. Returns false if the window can keep showing the last frame.
    static bool Draw(Texture* screen = nullptr, Painting painting = Painting::Visible);

    // Prepares a frame, but doesn't send it to the graphics card. Used to measure the time. Returns the number of draw
    // calls.
    static int Prepare();

private:
    void GatherAll(const std::function<void(Texture* target, Vector2 size)>& paint);
    void Gather(const Camera& camera, Vector2 size);
    static Batch::Clip GetFrame(Rect share);
    void FindClips(const DisplayList& list, const Affine& view, const Batch::Clip& frame);
    Batch& AddBatch(const Affine& view, Vector2 size);
    bool Paint(Texture* target, Vector2 size, Painting painting);
    void PaintAll(Texture* target, Vector2 size, Painting painting);
    void PaintChanges(Texture* target, Vector2 size, Painting painting);
    void PreloadHiddenTextures() const;
    void PaintBatches(Painting painting);

    // The batches of the current target, from back to front. They are static to reuse their memory in the next frame.
    static std::vector<Batch> batches;
    static std::vector<Batch::Clip> clips;
    static FrameCache& frameCache;

    Color background;
    int batchCount = 0, graphicCount = 0;   // what was collected for the current target
};

}  // namespace Engine
