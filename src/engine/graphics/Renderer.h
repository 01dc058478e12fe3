#pragma once

#include "engine/graphics/Batch.h"
#include "engine/graphics/DisplayList.h"

namespace Engine {

class Camera;

// Draws what all cameras see. Only a window and a picture that somebody asks for call it: frames that tests step aren't
// drawn.
class Renderer {
public:
    static void Draw(Texture* screen = nullptr);   // to the window if none

    // All of it but the graphics card's part, for measuring. Returns how often that would be called.
    static int Prepare();

private:
    Renderer(Texture* screen, bool isDrawing) : screen(screen), isDrawing(isDrawing) {}

    void DrawAll();
    void Draw(const Camera& camera);
    void FindClips(const DisplayList& list, const Affine& view);
    void Submit();

    static Batch batch;   // they keep their memory from frame to frame
    static std::vector<Batch::Clip> clips;

    Texture* screen;
    bool isDrawing;
    int calls = 0;
};

}  // namespace Engine
