#pragma once

#include <span>
#include <vector>

#include "engine/graphics/Sprite.h"

namespace Engine {

class Material;

// Collects everything that a camera sees, so that a few draw calls are enough. Before the renderer calls Draw() of a
// graphic, it sets the graphic's position, colour, material and masks here. The graphic then adds its parts from back
// to front, in its own units. If a sprite is null, a white area is drawn, which can be tinted.
class Batch {
public:
    static constexpr Rect whole = {{0, 0}, {1, 1}};

    // `shown` is the part of the picture to draw, with coordinates from 0 to 1. Everything else is cut off.
    void Draw(const Sprite* sprite, Rect place, Color tint = Color::White(), Rect shown = whole);
    // Draws a 9-slice: the sprite's border isn't stretched.
    void DrawSliced(const Sprite* sprite, Rect place, Color tint = Color::White(), Rect shown = whole);
    void DrawTiled(const Sprite* sprite, Rect place, Color tint = Color::White());

    struct Corner {
        Vector2 position;
        Vector2 positionInPicture;   // 0 to 1 from the lower left of the picture
        Color tint;
    };
    void DrawPolygon(const Sprite* sprite, std::span<const Corner> corners);     // convex, at most 8 corners
    void DrawTriangles(const Sprite* sprite, std::span<const Corner> corners);   // three corners for each triangle

    void UseWorldSpace();   // the current graphic uses world coordinates from now on

    // Screen pixels per unit of the graphic. Texts need this to be drawn sharply.
    float GetPixelsPerUnit() const { return pixelsPerUnit; }

    bool IsInSight(Rect place) const;   // whether any part of `place` is visible

    // Moves a position to the nearest corner of a screen pixel. Has no effect if the graphic is rotated.
    Vector2 AlignToPixels(Vector2 place) const;

private:
    friend class Renderer;
    friend class Gpu;
    friend class FrameCache;

    struct Vertex {
        Vector2 position;   // in the camera's view: -1 to 1
        float depth;        // the same for the whole graphic; nearer graphics have smaller values
        Vector2 uv;                  // position in the texture, which has many pictures
        Vector2 positionInPicture;   // 0 to 1
        Vector2 maskUv;
        std::array<std::uint8_t, 4> color;

        Vertex MixWith(const Vertex& other, float t) const;
        bool LooksLike(const Vertex& other) const;
    };
    struct State {
        Texture* texture = nullptr;
        Texture* mask = nullptr;
        const Material* material = nullptr;
        const Sprite* sprite = nullptr;   // only set if the shader needs the sprite's area, to read neighbouring pixels

        bool operator==(const State&) const = default;
    };
    struct Box {
        Vector2 min = Vector2(1e9f), max = Vector2(-1e9f);

        void AddPoint(Vector2 point) { Add({point, point}); }
        void Add(const Box& other) { min = glm::min(min, other.min), max = glm::max(max, other.max); }
        bool Overlaps(const Box& other) const {
            return min.x < other.max.x && other.min.x < max.x && min.y < other.max.y && other.min.y < max.y;
        }
    };
    struct Run {   // consecutive triangles with the same state
        State state;
        Box box = {};
        int firstIndex, indexCount = 0;
        int nextInCall = -1;      // index of the next run in the same draw call, or -1
        const void* owner;        // the graphic that has added this run
        std::uint64_t lookHash;   // changes if the textures or the material change
        bool isMovingDecoration;
        bool mustBeDrawn = true;   // false if the run needn't be drawn, because it is hidden or its area hasn't changed
    };
    struct Call {
        State state;
        Box box;
        int firstRun, lastRun;
        int firstIndex, indexCount;
    };
    // The visible area of a graphic that is below masks in the tree. A line (a, b, c) hides all points of the view with
    // a * x + b * y + c < 0.
    struct Clip {
        std::vector<Vector3> lines;
        const Sprite* shape = nullptr;
        glm::mat3x2 toShape = {};   // from the view to positions in the shape's picture
    };

    void Begin(const Affine& newView, Vector2 pixels);
    void BeginGraphic(const void* newOwner, int order, const Affine& toWorld, Color newColor,
                      const Material* newMaterial, const Clip* newClip, bool newIsMovingDecoration);
    void SetPlace(const Affine& toWorld);
    void Finish();   // creates the draw calls, as few as possible, for all runs with `mustBeDrawn`
    bool IsFull() const { return vertices.size() > 60000; }   // indices have 16 bits; leaves space for one more graphic
    float GetDepth(const Run& run) const { return vertices[indices[run.firstIndex]].depth; }   // the same for all of its corners

    void DrawGrid(const Sprite& sprite, const std::array<Vector2, 4>& places, const std::array<Vector2, 4>& shares,
                  Vector2 skippedShare, Color tint, Rect visibleArea);
    void DrawPart(const Sprite& sprite, Rect place, Rect part, Color tint);
    bool AddPolygon(const Sprite& sprite, std::span<const Vertex> corners);   // returns false if it isn't visible
    int AddTriangles(std::size_t first);
    void FindPlacesInMask(std::span<Vertex> corners) const;
    void AddOpaqueAreas(const Sprite& sprite, Rect place, Rect part);
    void AddOpaqueArea(std::span<const Vector2, 4> rectangle);   // in view coordinates
    Run& GetRun(const Sprite& sprite);
    static std::uint64_t HashLook(const State& state);
    void AddToCalls(int runIndex);
    bool Touches(const Call& call, const Box& box) const;
    Vertex MakeVertex(const Sprite& sprite, Vector2 position, Vector2 positionInPicture, Color tint) const;

    Affine view;
    Vector2 viewPixels = {0, 0};
    float pixelsPerUnit = 1;

    glm::mat3x2 toView = {};   // transforms the graphic's units to the camera's view
    float depth = 1;
    Color color;
    const Material* material = nullptr;
    const Clip* clip = nullptr;
    const void* owner = nullptr;
    bool isBoundToSprite = false, isMovingDecoration = false;
    bool isNewGraphic = true, isLowest = false;

    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> indices;          // three for each triangle, in the order in which the graphics were added
    std::vector<std::uint16_t> indicesOfCalls;   // the same for triangles that must be drawn, in the order of `calls`
    std::vector<Vector3> opaqueTriangles;   // cover the opaque areas, except for their edges
    std::vector<Run> runs;
    std::vector<Call> calls;
};

}  // namespace Engine
