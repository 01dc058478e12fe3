#pragma once

#include <map>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/graphics/Batch.h"

namespace Engine {

struct Shader;

// The graphics card. Only this class and Texture use OpenGL.
class Gpu {
public:
    static Gpu& Get();   // creates a hidden OpenGL context if there is no window
    static bool HasWindow();

    void SetTarget(Texture* target, Vector2 size);   // null for the window
    void Clear(Color color);

    struct Area {
        int x, y, width, height;   // pixels from the lower left
    };
    // Clears these areas of the target. Until the next SetTarget(), drawing has no effect outside of them.
    void ClearAndLimitTo(std::span<const Area> areas, Color color);
    void Draw(const Batch& batch);

    // Until the next Clear(), nothing is drawn behind the opaque areas of these batches.
    void HideBehind(std::span<const Batch> batches);

    void Copy(Texture& picture);   // fills the whole target with the picture
    std::vector<std::uint8_t> ReadPixels(Texture& target);   // 4 bytes per pixel, from the upper left

private:
    struct Program {
        unsigned id;
        int picture, mask, area, time;
        std::vector<int> values;   // locations of Shader::values, in the same order
    };

    Gpu();
    void SetScissor(std::span<const Area> areas);
    const Program& GetProgram(const Shader& shader, bool isMasked = false);
    void Use(const Batch::State& state);
    void DrawPlain(const Shader& shader, std::span<const Vector3> corners);

    std::map<std::pair<const Shader*, bool>, Program> programs;
    unsigned buffers[2] = {};   // vertices, indices
    unsigned depthBuffer = 0;   // shared by all textures that are used as targets
    Vector2 depthBufferSize = {0, 0}, targetSize = {0, 0};
};

}  // namespace Engine
