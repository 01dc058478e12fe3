#include "engine/graphics/Gpu.h"

#include <GLES2/gl2.h>
#include <SDL.h>
#include <malloc.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/Texture.h"

namespace Engine {
namespace {

struct Attribute {
    const char* name;
    int count;
    unsigned type;
};
constexpr Attribute attributes[] = {
    {"aPosition", 3, GL_FLOAT},      {"aUv", 2, GL_FLOAT}, {"aShare", 2, GL_FLOAT}, {"aMaskUv", 2, GL_FLOAT},
    {"aColor", 4, GL_UNSIGNED_BYTE},
};

constexpr unsigned positionAttribute = 0, uvAttribute = 1, colorAttribute = std::size(attributes) - 1;

// Internal shaders, which materials can't use.
constexpr Shader fill = {"Fill", {}, "color = tint;"}, copy = {"Copy", {}, "color = texture2D(picture, uv);"};

// Lets OpenGL draw without a visible window, for example for screenshots in tests.
void OpenHiddenWindow() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_Window* window = SDL_CreateWindow("", 0, 0, 16, 16, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    if (!window || !SDL_GL_CreateContext(window))
        throw std::runtime_error(std::string("can't create an OpenGL context: ") + SDL_GetError());
}

// Compiles a vertex shader or a fragment shader. `name` only appears in the error message.
unsigned Compile(unsigned kind, std::string_view code, std::string_view name) {
    const unsigned shader = glCreateShader(kind);
    const char* text = code.data();
    const int length = static_cast<int>(code.size());
    glShaderSource(shader, 1, &text, &length);
    glCompileShader(shader);
    int isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) {
        char log[1000] = "";
        glGetShaderInfoLog(shader, sizeof(log), nullptr, log);
        Log::Error("the shader {} can't be compiled: {}", name, log);
    }
    return shader;
}

// Keeps freed memory for the next texture, instead of returning it to the system. If the driver renders in software,
// textures are in the program's memory. Getting new memory from the system would take longer than everything else that
// is done with a texture.
void KeepFreedMemory() {
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, static_cast<int>(Texture::limit));
}

}  // namespace

bool Gpu::HasWindow() { return SDL_WasInit(SDL_INIT_VIDEO) && SDL_GL_GetCurrentContext(); }

Gpu& Gpu::Get() {
    static Gpu& gpu = *new Gpu;
    return gpu;
}

// Prepares OpenGL when it is used for the first time.
Gpu::Gpu() {
    KeepFreedMemory();   // new textures can then reuse the memory of deleted ones, which is faster
    if (!HasWindow()) OpenHiddenWindow();   // OpenGL needs a window; tests and tools have none
    glGenBuffers(2, buffers);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);   // colours are premultiplied by their opacity
}

// From now on, draws into a texture, or into the window if `target` is null. The window has its own depth buffer, and all textures
// share another one.
void Gpu::SetTarget(Texture* target, Vector2 size) {
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    glBindFramebuffer(GL_FRAMEBUFFER, target ? target->GetFrameBuffer() : 0);
    glViewport(0, 0, width, height);
    targetSize = size;
    glDisable(GL_SCISSOR_TEST);
    if (!target) return;
    if (!depthBuffer) glGenRenderbuffers(1, &depthBuffer);
    if (depthBufferSize != size) {
        depthBufferSize = size;
        glBindRenderbuffer(GL_RENDERBUFFER, depthBuffer);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT16, width, height);
    }
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depthBuffer);
}

// Fills the whole target with a colour, and ends the effect of HideBehind().
void Gpu::Clear(Color color) {
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glDepthMask(true);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glDisable(GL_DEPTH_TEST);
}

// The game only draws what has changed since the last frame. Clears these areas of the target, and protects the rest: nothing can
// be drawn there until the next SetTarget(). `areas` can't be empty.
void Gpu::ClearAndLimitTo(std::span<const Area> areas, Color color) {
    // The graphics card stores for each pixel how near it is, and doesn't draw anything behind it. So the whole target first gets
    // the nearest depth, 0, which protects it.
    glDepthMask(true);
    glClearDepthf(0);
    glClear(GL_DEPTH_BUFFER_BIT);
    glClearDepthf(1);   // for the next Clear()

    // The areas then get the new colour and the furthest depth, 1, so that everything can be drawn there. They are drawn as
    // triangles with a single call, because one glClear() for each area takes much longer.
    std::vector<Vector3> corners;
    for (const Area& area : areas) {
        const Vector2 low = Vector2(area.x, area.y) / targetSize * 2.0f - 1.0f;   // OpenGL's coordinates go from -1 to 1
        const Vector2 high = Vector2(area.x + area.width, area.y + area.height) / targetSize * 2.0f - 1.0f;
        for (const Vector2 corner : {low, Vector2(high.x, low.y), high, low, high, Vector2(low.x, high.y)}) {
            corners.emplace_back(corner, /*depth=*/1);
        }
    }
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_ALWAYS);   // ignores the depth that protects these areas
    glDisable(GL_BLEND);      // replaces the old picture, even if the colour is transparent
    glVertexAttrib4f(colorAttribute, color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    DrawPlain(fill, corners);
    glEnable(GL_BLEND);
    glDepthFunc(GL_LEQUAL);   // from now on, the depth protects everything outside of the areas
    SetScissor(areas);        // not necessary, but saves time
}

// Limits drawing to the smallest rectangle that contains all areas. This saves time, because the graphics card then skips
// everything outside without looking at each pixel. There must be at least one area.
void Gpu::SetScissor(std::span<const Area> areas) {
    int left = areas[0].x, bottom = areas[0].y, right = left, top = bottom;
    for (const Area& area : areas) {
        left = std::min(left, area.x);
        bottom = std::min(bottom, area.y);
        right = std::max(right, area.x + area.width);
        top = std::max(top, area.y + area.height);
    }
    glEnable(GL_SCISSOR_TEST);
    glScissor(left, bottom, right - left, top - bottom);
}

// Called before the batches are drawn. Tells the graphics card where their pictures are opaque, so that it skips everything behind
// them. For this, it draws the opaque areas without colours: only their depth is stored, which says how near they are.
void Gpu::HideBehind(std::span<const Batch> batches) {
    std::vector<Vector3> corners;   // nearest first, because the graphics card then skips areas that are hidden by others
    for (const Batch& batch : batches | std::views::reverse) {
        corners.insert(corners.end(), batch.opaqueTriangles.rbegin(), batch.opaqueTriangles.rend());
    }
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LESS);
    glColorMask(false, false, false, false);
    DrawPlain(fill, corners);   // stores the depths, because Clear() or ClearAndLimitTo() has called glDepthMask(true)
    glColorMask(true, true, true, true);
    glDepthFunc(GL_LEQUAL);   // the opaque pictures themselves have the same depth, and must be drawn
    glDepthMask(false);       // the pictures that are drawn now may be transparent, so they don't hide anything
}

// Fills the whole target with a picture.
void Gpu::Copy(Texture& picture) {
    struct Corner {
        float x, y, depth, u, v;
    };
    // A triangle that is larger than the target, because a single triangle can't have the same shape. The target goes from -1 to 1,
    // and the picture (u and v) from 0 to 1.
    constexpr Corner corners[] = {{-1, -1, 0, 0, 0}, {3, -1, 0, 2, 0}, {-1, 3, 0, 0, 2}};
    const unsigned texture = picture.GetId();
    glUseProgram(GetProgram(copy).id);
    glBindTexture(GL_TEXTURE_2D, texture);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, sizeof(corners), corners, GL_STREAM_DRAW);
    glEnableVertexAttribArray(positionAttribute);
    glEnableVertexAttribArray(uvAttribute);
    // A corner has no other attributes here, but earlier calls may have enabled them.
    for (unsigned i = uvAttribute + 1; i < std::size(attributes); ++i) glDisableVertexAttribArray(i);
    glVertexAttribPointer(positionAttribute, 3, GL_FLOAT, false, sizeof(Corner), nullptr);
    glVertexAttribPointer(uvAttribute, 2, GL_FLOAT, false, sizeof(Corner), reinterpret_cast<const void*>(offsetof(Corner, u)));
    glDisable(GL_BLEND);        // replaces what is in the target
    glDisable(GL_DEPTH_TEST);   // ClearAndLimitTo() and HideBehind() enable it again when they need it
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glEnable(GL_BLEND);
}

// Draws triangles that have no picture, only positions.
void Gpu::DrawPlain(const Shader& shader, std::span<const Vector3> corners) {
    glUseProgram(GetProgram(shader).id);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.size_bytes()), corners.data(), GL_STREAM_DRAW);
    glEnableVertexAttribArray(0);
    for (unsigned i = 1; i < std::size(attributes); ++i) glDisableVertexAttribArray(i);
    glVertexAttribPointer(0, 3, GL_FLOAT, false, sizeof(Vector3), nullptr);
    glDrawArrays(GL_TRIANGLES, 0, static_cast<int>(corners.size()));
}

// Returns a compiled shader: a program for the graphics card, which calculates the colour of each pixel of a picture. Compiles it
// when it is used for the first time. `isMasked` adds the code that hides everything outside of a mask's shape.
const Gpu::Program& Gpu::GetProgram(const Shader& shader, bool isMasked) {
    const auto [found, isNew] = programs.try_emplace({&shader, isMasked});
    Program& program = found->second;
    if (!isNew) return program;

    program.id = glCreateProgram();
    glAttachShader(program.id, Compile(GL_VERTEX_SHADER, Shader::GetVertexCode(), shader.name));
    glAttachShader(program.id, Compile(GL_FRAGMENT_SHADER, shader.GetFragmentCode(isMasked), shader.name));
    // The data of each corner has the same numbers in all shaders, so that Draw() needn't ask for them.
    for (unsigned i = 0; i < std::size(attributes); ++i) glBindAttribLocation(program.id, i, attributes[i].name);
    glLinkProgram(program.id);
    int isLinked = 0;
    glGetProgramiv(program.id, GL_LINK_STATUS, &isLinked);
    if (!isLinked) Log::Error("the shader {} can't be linked", shader.name);

    // The other variables of the shader get their numbers from OpenGL. Use() needs these numbers to set the values.
    const auto findVariable = [&](std::string_view name) {
        return glGetUniformLocation(program.id, std::string(name).c_str());   // -1 if the shader doesn't use it
    };
    program.picture = findVariable("picture");
    program.mask = findVariable("mask");
    program.area = findVariable("area");
    program.time = findVariable("time");
    for (const Shader::Value& value : shader.values) program.values.push_back(findVariable(value.name));
    return program;
}

// Called before each draw call. Selects the shader and the textures that the graphics card uses for it, and sets the shader's
// values.
void Gpu::Use(const Batch::State& state) {
    // The default shader only shows the picture.
    const Shader& shader = Shader::Find(state.material ? state.material->GetShader() : "Sprite");
    const Program& program = GetProgram(shader, /*isMasked=*/state.mask != nullptr);
    glUseProgram(program.id);

    // GetId() may load a texture, which selects that texture. So both must be loaded before they are selected for this call.
    state.texture->MarkShown();   // keeps the texture loaded
    const unsigned texture = state.texture->GetId();
    if (state.mask) {
        state.mask->MarkShown();
        const unsigned mask = state.mask->GetId();
        glActiveTexture(GL_TEXTURE1);
        glBindTexture(GL_TEXTURE_2D, mask);
        glActiveTexture(GL_TEXTURE0);
        glUniform1i(program.mask, 1);   // GL_TEXTURE1
    }
    glBindTexture(GL_TEXTURE_2D, texture);
    glUniform1i(program.picture, 0);   // GL_TEXTURE0

    if (state.sprite) {   // only set for shaders that mix pixels of the same picture, and must know where it is in the texture
        const Rect& area = state.sprite->area;
        glUniform4f(program.area, area.min.x, area.min.y, area.size.x, area.size.y);
    }
    // Large numbers would be too inaccurate for smooth motion, so the shader's time starts again after 1000 seconds.
    const bool isAnimated = program.time >= 0;
    if (isAnimated) glUniform1f(program.time, static_cast<float>(std::fmod(Clock::GetTime(), 1000)));
    for (std::size_t i = 0; i < shader.values.size(); ++i) {
        const Vector4 value = state.material->GetVector(shader.values[i].name);   // only materials use shaders with values
        glUniform4fv(program.values[i], 1, &value.x);
    }
}

// Draws the triangles of a batch, with one call for all that have the same texture and material.
void Gpu::Draw(const Batch& batch) {
    if (batch.calls.empty()) return;
    // The graphics card gets a list of corners, and a list of indices with 2 bytes each. Three indices select the corners of a
    // triangle.
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(batch.vertices.size() * sizeof(Batch::Vertex)),
                 batch.vertices.data(), GL_STREAM_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(batch.indicesOfCalls.size() * 2), batch.indicesOfCalls.data(),
                 GL_STREAM_DRAW);

    // Tells OpenGL where each attribute of a corner, such as its position or colour, begins in a Batch::Vertex.
    std::size_t offset = 0;
    for (unsigned i = 0; i < std::size(attributes); ++i) {
        const auto [name, count, type] = attributes[i];
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, count, type, type == GL_UNSIGNED_BYTE, sizeof(Batch::Vertex),
                              reinterpret_cast<const void*>(offset));
        offset += count * (type == GL_FLOAT ? sizeof(float) : 1);
    }
    for (const Batch::Call& call : batch.calls) {
        Use(call.state);
        const std::size_t firstByte = std::size_t(call.firstIndex) * 2;
        glDrawElements(GL_TRIANGLES, call.indexCount, GL_UNSIGNED_SHORT, reinterpret_cast<const void*>(firstByte));
    }
}

// Copies a picture from the graphics card, for example for a screenshot. The result has 4 bytes per pixel and begins with the top
// row.
std::vector<std::uint8_t> Gpu::ReadPixels(Texture& target) {
    const int width = static_cast<int>(target.GetSize().x), height = static_cast<int>(target.GetSize().y);
    std::vector<std::uint8_t> pixels(std::size_t(4) * width * height);
    glBindFramebuffer(GL_FRAMEBUFFER, target.GetFrameBuffer());
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    const int bytesPerRow = 4 * width;
    for (int y = 0; y < height / 2; ++y) {   // OpenGL begins with the bottom row
        std::uint8_t* row = &pixels[y * bytesPerRow];
        std::swap_ranges(row, row + bytesPerRow, &pixels[(height - 1 - y) * bytesPerRow]);
    }
    return pixels;
}

}  // namespace Engine
