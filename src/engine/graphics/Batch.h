#pragma once

#include <span>
#include <vector>

#include "engine/graphics/Sprite.h"

namespace Engine {

class Material;

// Gathers the parts of all graphics that a camera sees, so that the graphics card is called a few times only. Before it
// calls a graphic's Draw, the renderer sets that graphic's place, colour, material and masks here; the graphic then
// adds its parts in its own units, from back to front. No sprite (nullptr) draws plain white to be tinted.
class Batch {
public:
    static constexpr Rect whole = {{0, 0}, {1, 1}};

    // `shown` is the share of the place that is really drawn, the rest being cut off.
    void Draw(const Sprite* sprite, Rect place, Color tint = Color::White(), Rect shown = whole);
    // What the sprite's border cuts off keeps its size.
    void DrawSliced(const Sprite* sprite, Rect place, Color tint = Color::White(), Rect shown = whole);
    void DrawTiled(const Sprite* sprite, Rect place, Color tint = Color::White());

    struct Corner {
        Vector2 position;
        Vector2 share;   // of the picture, 0 to 1 from its lower left
        Color tint;
    };
    void DrawPolygon(const Sprite* sprite, std::span<const Corner> corners);     // convex, at most 8 corners
    void DrawTriangles(const Sprite* sprite, std::span<const Corner> corners);   // three corners each

    void UseWorldSpace();   // from here on places are those of the world, until the next graphic

    // Screen pixels for each unit of the graphic: the density at which a text is drawn sharp.
    float GetPixelsPerUnit() const { return pixelsPerUnit; }

    bool IsInSight(Rect place) const;   // any of it

    // The nearest place that lies on the corner of a screen pixel, unless the graphic is turned.
    Vector2 AlignToPixels(Vector2 place) const;

private:
    friend class Renderer;
    friend class Gpu;
    friend class KeptPicture;

    struct Vertex {
        Vector2 position;   // in the view: -1 to 1
        float depth;        // of its graphic; the nearest is the least
        Vector2 uv;
        Vector2 share;
        Vector2 maskUv;
        std::array<std::uint8_t, 4> color;

        Vertex MixWith(const Vertex& other, float t) const;
        bool LooksLike(const Vertex& other) const;
    };
    struct State {
        Texture* texture = nullptr;
        Texture* mask = nullptr;
        const Material* material = nullptr;
        const Sprite* sprite = nullptr;   // only for materials that move within the picture

        bool operator==(const State&) const = default;
    };
    struct Box {
        Vector2 min = Vector2(1e9f), max = Vector2(-1e9f);

        void Add(const Box& other) { min = glm::min(min, other.min), max = glm::max(max, other.max); }
        bool Overlaps(const Box& other) const {
            return min.x < other.max.x && other.min.x < max.x && min.y < other.max.y && other.min.y < max.y;
        }
    };
    struct Run {   // of triangles that follow each other with one state
        State state;
        Box box;
        int firstIndex, indexCount;
        int next;             // in the same call
        const void* owner;    // the graphic
        std::uint64_t look;   // a hash of all that it is painted with
        bool drifts;
        bool isWanted = true;
    };
    struct Call {
        State state;
        Box box;
        int firstRun, lastRun;
        int firstIndex, indexCount;
    };
    // What the masks above a graphic leave over: the side of each line where a * x + b * y + c ≥ 0, in the view.
    struct Clip {
        std::vector<Vector3> lines;
        const Sprite* shape = nullptr;
        glm::mat3x2 toShape = {};   // from the view to shares of the shape
    };

    void Begin(const Affine& newView, Vector2 pixels);
    void BeginGraphic(const void* newOwner, int order, const Affine& toWorld, Color newColor,
                      const Material* newMaterial, const Clip* newClip, bool newDrifts);
    void SetPlace(const Affine& toWorld);
    void Finish();   // makes the calls, of all runs that are wanted
    bool IsFull() const { return vertices.size() > 60000; }

    void DrawGrid(const Sprite& sprite, const std::array<Vector2, 4>& places, const std::array<Vector2, 4>& shares,
                  Vector2 leftOut, Color tint, Rect shown);
    void DrawPart(const Sprite& sprite, Rect place, Rect share, Color tint);
    bool AddPolygon(const Sprite& sprite, std::span<const Vertex> corners);   // false: none of it is seen
    void AddSolids(const Sprite& sprite, Rect place, Rect share);
    void AddSolid(std::span<const Vector2, 4> rectangle);   // in the view
    Run& GetRun(const Sprite& sprite);
    static std::uint64_t FindLook(const State& state);
    bool Touches(const Call& call, const Box& box) const;
    Vertex MakeVertex(const Sprite& sprite, Vector2 position, Vector2 share, Color tint) const;

    Affine view;
    Vector2 viewPixels = {0, 0};
    float pixelsPerUnit = 1;

    glm::mat3x2 toView = {};   // of the graphic
    float depth = 1;
    Color color;
    const Material* material = nullptr;
    const Clip* clip = nullptr;
    const void* owner = nullptr;
    bool isBoundToSprite = false, drifts = false;
    bool isNewGraphic = true, isLowest = false;

    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> indices, ordered;
    std::vector<Vector3> solids;   // triangles that nothing shines through, a little smaller than what is drawn
    std::vector<Run> runs;
    std::vector<Call> calls;
};

}  // namespace Engine
