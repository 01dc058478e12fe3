#pragma once

#include <span>

#include "engine/graphics/Sprite.h"

namespace Engine {

// Gathers the parts of all graphics that a camera sees, so that the graphics card is called a few times only. Before it
// calls a graphic's Draw, the renderer sets that graphic's place, colour, material and masks here; the graphic then adds
// its parts in its own units, from back to front. No sprite (nullptr) draws plain white to be tinted.
class Batch {
public:
    void Draw(const Sprite* sprite, Rect place, Color tint = Color::White());
    void DrawSliced(const Sprite* sprite, Rect place, Color tint = Color::White());   // what its border cuts off keeps its size
    void DrawTiled(const Sprite* sprite, Rect place, Color tint = Color::White());

    struct Corner {
        Vector2 position;
        Vector2 share;   // of the picture, 0 to 1 from its lower left
        Color tint;
    };
    void DrawTriangles(const Sprite* sprite, std::span<const Corner> corners);   // three corners each

    // Screen pixels for each unit of the graphic: the density at which a text is drawn sharp.
    float GetPixelsPerUnit() const { return pixelsPerUnit; }

private:
    float pixelsPerUnit = 1;
};

}  // namespace Engine
