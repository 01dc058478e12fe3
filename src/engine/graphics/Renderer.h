#pragma once

#include "engine/graphics/Batch.h"
#include "engine/graphics/DisplayList.h"
#include "engine/graphics/KeptPicture.h"

namespace Engine {

class Camera;

enum class Painting {
    All,       // to compare the others with
    Visible,   // what nothing solid hides
    Changed,   // and of that, what differs from the last frame that was drawn so
    Needed,    // and only if somebody would miss it
};

// Draws what all cameras see. Only a window and a picture that somebody asks for call it: frames that tests step aren't
// drawn.
class Renderer {
public:
    // To the window if there is no other screen. False if that can go on showing what it does.
    static bool Draw(Texture* screen = nullptr, Painting painting = Painting::Visible);

    // All of it but the graphics card's part, for measuring. Returns how often that would be called.
    static int Prepare();

private:
    void GatherAll(const std::function<void(Texture* target, Vector2 size)>& paint);
    void Gather(const Camera& camera, Vector2 size);
    static Batch::Clip GetFrame(Rect share);
    void FindClips(const DisplayList& list, const Affine& view, const Batch::Clip& frame);
    Batch& AddBatch(const Affine& view, Vector2 size);
    bool Paint(Texture* target, Vector2 size, Painting painting);
    void LoadHidden() const;
    void PaintBatches(Painting painting);

    // What the present target shows, from back to front. They keep their memory from frame to frame.
    static std::vector<Batch> batches;
    static std::vector<Batch::Clip> clips;
    static KeptPicture& kept;

    Color background;
    int batchCount = 0, graphicCount = 0;
};

}  // namespace Engine
