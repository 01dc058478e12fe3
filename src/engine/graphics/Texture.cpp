#include "engine/graphics/Texture.h"

#include <GLES2/gl2.h>

#include "engine/core/Log.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/PackedPixels.h"
#include "engine/platform/Resources.h"

namespace Engine {

namespace {

constexpr std::size_t bytesAtOnce = 256 << 10;   // fits into the processor's cache
constexpr std::size_t maxPreloadedBytes = 2 << 20;   // limit for copying preloaded textures to the graphics card in one frame

std::vector<Texture*> loaded, preloading;
constexpr int framesUntilShown = 60;   // an estimate: when a preloaded texture will be shown

int frame = 1;
int changeCount = 0;
constexpr std::size_t maxChanges = 256;
bool isCrowded = false;   // whether the visible textures need more than Texture::limit

// Calls a function with the size of the texture and of each mipmap, down to a single pixel.
template <class F>
void ForEachLevel(int width, int height, const F& call) {
    for (int level = 0;; width = std::max(width / 2, 1), height = std::max(height / 2, 1)) {
        call(level++, width, height);
        if (width == 1 && height == 1) break;
    }
}

}  // namespace

Texture::~Texture() {
    if (preloaded) std::erase(preloading, this);
    Unload();
}

// Returns how much memory of the graphics card the texture needs. Only textures from files have mipmaps.
std::size_t Texture::GetBytes() const {
    std::size_t bytes = 0;
    ForEachLevel(width, height, [&](int level, int w, int h) {
        if (level == 0 || !file.empty()) bytes += 4 * std::size_t(w) * h;
    });
    return bytes;
}

std::size_t Texture::GetLoadedBytes() {
    std::size_t bytes = 0;
    for (const Texture* each : loaded) bytes += each->GetBytes();
    return bytes;
}

// If the visible textures need more memory than `limit`, tries in each frame to unload those that aren't visible any more.
void Texture::BeginFrame() {
    ++frame;
    FinishPreloading();
    if (isCrowded) MakeRoom(limit, frame - 1);
}
void Texture::MarkShown() { shownAt = frame; }

void Texture::DropUnseen() { MakeRoom(0, frame); }

// Frees memory of the graphics card, until the textures there need no more than `bytes`. Keeps all textures that were shown in the
// frame `firstKeptFrame` or later.
void Texture::MakeRoom(std::size_t bytes, int firstKeptFrame) {
    std::size_t used = GetLoadedBytes();
    while (used > bytes) {
        Texture* unneeded = FindUnneeded(firstKeptFrame);
        if (!unneeded) break;
        used -= unneeded->GetBytes();
        unneeded->Unload();
    }
    isCrowded = used > bytes;   // BeginFrame() then tries it again in each frame
}

// Returns the texture that should be unloaded first, or null if all textures must stay. Prefers textures that are large and weren't
// shown for a long time. Small textures stay longer, because a popup may need many of them at once. Textures that were shown in the
// frame `firstKeptFrame` or later must stay.
Texture* Texture::FindUnneeded(int firstKeptFrame) {
    const auto getPriority = [](const Texture& texture) {
        // Preloaded textures weren't shown yet, but will be needed soon (`neededAt`). So they are unloaded last.
        const int unusedFrames = frame - std::max(texture.shownAt, texture.neededAt);
        return static_cast<double>(unusedFrames) * static_cast<double>(texture.GetBytes());
    };
    Texture* first = nullptr;
    for (Texture* each : loaded) {
        const bool canLoadAgain = !each->file.empty();   // other textures have no file, and would lose their pixels
        const bool canUnload = canLoadAgain && each->shownAt < firstKeptFrame;
        if (canUnload && (!first || getPriority(*each) > getPriority(*first))) first = each;
    }
    return first;
}

void Texture::Write(int x, int y, int partWidth, int partHeight, std::vector<std::uint8_t> pixels) {
    waiting.push_back({x, y, partWidth, partHeight, std::move(pixels)});
    MarkWritten({Vector2(x, y) / GetSize(), Vector2(partWidth, partHeight) / GetSize()});
}

std::uint64_t Texture::CountSerial() {
    static std::atomic<std::uint64_t> count = 0;
    return ++count;
}

int Texture::GetChangeCount() { return changeCount; }

// Records that a part of the texture has changed, so that the screen is drawn again where it shows this part. `area` goes from 0 to
// 1.
void Texture::MarkWritten(Rect area) {
    if (written.size() == maxChanges) written = {{{{0, 0}, {1, 1}}, changeCount}};   // instead of details: everything has changed
    written.push_back({area, ++changeCount});
}

// Returns whether a part of the texture has changed since an earlier result of GetChangeCount(). `area` goes from 0 to 1.
bool Texture::HasChangedSince(int earlierCount, Rect area) const {
    const Vector2 min = area.min, max = area.GetMax();
    // Goes through the changes from the latest to the earliest, until one was already counted in `earlierCount`.
    for (auto change = written.rbegin(); change != written.rend() && change->changeCount > earlierCount; ++change) {
        const Vector2 changedMin = change->area.min, changedMax = change->area.GetMax();
        if (changedMin.x <= max.x && changedMin.y <= max.y && min.x <= changedMax.x && min.y <= changedMax.y) return true;
    }
    return false;
}

// Returns OpenGL's number of the texture. Loads the texture if necessary, and copies new pixels to the graphics card.
unsigned Texture::GetId() {
    if (!id) Load();
    if (waiting.empty()) return id;
    glBindTexture(GL_TEXTURE_2D, id);
    for (const Part& part : waiting) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, part.x, part.y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        part.pixels.data());
    }
    waiting.clear();
    return id;
}

void Texture::Preload() {
    if (id || preloaded || file.empty() || !Gpu::HasWindow()) return;
    preloaded = PreloadedPixels::Begin(Resources::Find(file).value_or(""), GetBytes(), filesInUse);
    preloading.push_back(this);
}

bool Texture::IsPreloading() { return !preloading.empty(); }

// Called in each frame. Textures that will soon be shown are read on another thread. Copies those that were read to the graphics
// card, but only a few of them in each frame, because copying takes time.
void Texture::FinishPreloading() {
    for (std::size_t copiedBytes = 0; copiedBytes < maxPreloadedBytes;) {
        const auto next = std::ranges::find_if(preloading, [](const Texture* each) { return each->preloaded->IsDone(); });
        if (next == preloading.end()) return;
        Texture& texture = **next;
        copiedBytes += texture.GetBytes();
        texture.Load();                                // also removes it from `preloading`
        texture.neededAt = frame + framesUntilShown;   // until then, MakeRoom() prefers to unload others
    }
}

// Called before the texture is drawn for the first time, and again if it was unloaded. Creates it on the graphics card, and copies
// the pixels of its file, if it has one.
void Texture::Load() {
    MarkShown();   // so that MakeRoom() doesn't unload it at once
    PreloadedPixels::Bytes pixels;   // null if the file must still be read
    if (preloaded) pixels = std::exchange(preloaded, nullptr)->Take();
    std::erase(preloading, this);
    Create();
    loaded.push_back(this);
    if (file.empty()) return;
    if (pixels) {
        CopyPixels(pixels.get());
    } else {
        ReadFile();
    }
    MakeRoom(limit, frame - 1);   // keeps what the last frame showed, because this frame probably needs it again
}

// Creates the texture on the graphics card, still without pixels. Textures from files also have mipmaps: smaller copies, which are
// used when the texture is drawn smaller.
void Texture::Create() {
    glGenTextures(1, &id);
    glBindTexture(GL_TEXTURE_2D, id);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    const bool hasMipmaps = !file.empty();
    const int filter = isExact ? GL_NEAREST : GL_LINEAR;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, hasMipmaps ? GL_LINEAR_MIPMAP_NEAREST : filter);
    ForEachLevel(width, height, [&](int level, int w, int h) {
        const bool isMipmap = level > 0;
        if (isMipmap && !hasMipmaps) return;
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA, w, h, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    });
}

// Frees the memory of the graphics card. The texture is loaded again when it is needed.
void Texture::Unload() {
    if (!id) return;
    std::erase(loaded, this);
    if (Gpu::HasWindow()) {   // false if the window was closed, which has deleted all textures
        glDeleteTextures(1, &id);
        if (frameBuffer) glDeleteFramebuffers(1, &frameBuffer);
    }
    id = frameBuffer = 0;
}

// Copies all pixels to the graphics card: first the picture, and then its mipmaps, which are smaller copies.
void Texture::CopyPixels(const std::uint8_t* pixels) const {
    ForEachLevel(width, height, [&](int level, int w, int h) {
        glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, w, h, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
        pixels += 4 * std::size_t(w) * h;
    });
}

// Called if the texture's file wasn't read before it is needed. Reads the file, and copies the pixels to the graphics card. Does
// this in small pieces, because getting memory for the whole picture would take longer than everything else here.
void Texture::ReadFile() const {
    PackedPixels packed(Resources::Find(file).value_or(""));
    std::vector<std::uint8_t> pixels;
    bool isGood = true;
    ForEachLevel(width, height, [&](int level, int w, int h) {   // the picture, and then its mipmaps, which are smaller copies
        const std::size_t bytesPerRow = 4 * std::size_t(w);
        const int rowsAtOnce = std::clamp(static_cast<int>(bytesAtOnce / bytesPerRow), 1, h);
        pixels.resize(std::max(pixels.size(), bytesPerRow * rowsAtOnce));
        for (int y = 0; y < h; y += rowsAtOnce) {
            const int rows = std::min(rowsAtOnce, h - y);
            isGood = packed.Read(std::span(pixels).first(bytesPerRow * rows));   // once this has failed, it always fails
            glTexSubImage2D(GL_TEXTURE_2D, level, 0, y, w, rows, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        }
    });
    if (!isGood) Log::Error("{} is damaged", file);
}

// Returns OpenGL's number of the frame buffer that is used to draw into this texture. Callers must bind it, because this function
// only does that when it creates the frame buffer.
unsigned Texture::GetFrameBuffer() {
    if (!frameBuffer) {
        const unsigned texture = GetId();
        glGenFramebuffers(1, &frameBuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    }
    return frameBuffer;
}

}  // namespace Engine
