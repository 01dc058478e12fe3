#pragma once

#include <map>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/graphics/Batch.h"

namespace Engine {

struct Shader;

// The graphics card: this class and Texture alone speak OpenGL.
class Gpu {
public:
    static Gpu& Get();   // opens a hidden context if no window brought one
    static bool IsOpen();

    void SetTarget(Texture* target, Vector2 size);   // the window if none
    void Clear(Color color);

    // Only these parts of the target are painted, until the next SetTarget; all else stays as it is.
    struct Area {
        int x, y, width, height;   // pixels from the lower left
    };
    void ClearOnly(std::span<const Area> areas, Color color);
    void Draw(const Batch& batch);

    // What lies behind the solid parts of these isn't painted, until the next Clear.
    void HideBehind(std::span<const Batch> batches);

    void Copy(Texture& picture);   // onto all of the target
    std::vector<std::uint8_t> ReadPixels(Texture& target);   // from the upper left

private:
    struct Program {
        unsigned id;
        int picture, mask, area, time;
        std::vector<int> values;   // in the order of the shader's
    };

    Gpu();
    const Program& GetProgram(const Shader& shader, bool isMasked);
    void Use(const Batch::State& state);
    void DrawPlain(const Shader& shader, std::span<const Vector3> corners);

    std::map<std::pair<const Shader*, bool>, Program> programs;
    unsigned buffers[2] = {};   // vertices, indices
    unsigned depths = 0;        // shared by all textures that are drawn into
    Vector2 depthsSize = {0, 0}, targetSize = {0, 0};
};

}  // namespace Engine
