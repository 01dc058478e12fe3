#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Math.h"

namespace Engine {

class PreloadedPixels;

// A texture of the graphics card. Its pixels are RGBA, premultiplied by the opacity, and start with the bottom row.
// They are copied to the graphics card when the texture is drawn for the first time. Code that creates textures
// therefore also works if nothing is drawn.
//
// If all textures together need more memory than `limit`, some that aren't visible are unloaded. This is only possible
// for textures from files, because they can be read again.
class Texture {
public:
    Texture(int width, int height) : width(width), height(height) {}
    Texture(std::string file, int width, int height, std::shared_ptr<const void> filesInUse = nullptr)
        : file(std::move(file)), width(width), height(height), filesInUse(std::move(filesInUse)) {}
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    Vector2 GetSize() const { return {width, height}; }

    void Write(int x, int y, int partWidth, int partHeight, std::vector<std::uint8_t> pixels);
    void SetExact() { isExact = true; }   // turns off filtering; call this before the texture is drawn

    // Starts to read the file on another thread. Call this if the texture will soon be shown.
    void Preload();
    static bool IsPreloading();   // whether any texture is still being read
    bool IsLoaded() const { return id != 0; }

    std::uint64_t GetSerial() const { return serial; }   // a unique number, which isn't used again after the texture was deleted

    // Counts the changes of all textures. To notice later changes of a texture, keep the result, and pass it to
    // HasChangedSince().
    static int GetChangeCount();
    bool HasChangedSince(int earlierCount, Rect area = {{0, 0}, {1, 1}}) const;
    void MarkWritten(Rect area = {{0, 0}, {1, 1}});

    static constexpr std::size_t limit = 96 << 20;   // bytes
    static std::size_t GetLoadedBytes();             // size of all textures on the graphics card
    static void DropUnseen();                        // unloads all textures that weren't shown in the last frame

    // Used by the renderer. Other code doesn't need these functions.
    static void BeginFrame();
    void MarkShown();   // call this in each frame in which the texture is visible; otherwise it may be unloaded
    unsigned GetId();
    unsigned GetFrameBuffer();   // for drawing into the texture

private:
    struct Part {
        int x, y, width, height;
        std::vector<std::uint8_t> pixels;
    };
    struct Written {
        Rect area;
        int changeCount;   // the result of GetChangeCount() after this change
    };
    void Load();
    void Unload();
    void Create();
    void CopyPixels(const std::uint8_t* pixels) const;
    void ReadFile() const;
    static void FinishPreloading();
    static void MakeRoom(std::size_t bytes, int firstKeptFrame);
    static Texture* FindUnneeded(int firstKeptFrame);   // null if all textures must stay
    std::size_t GetBytes() const;
    static std::uint64_t CountSerial();

    std::string file;   // empty if the texture isn't from a file
    int width, height;
    std::shared_ptr<const void> filesInUse;   // prevents the files of a resource pack from being deleted
    std::shared_ptr<PreloadedPixels> preloaded;
    std::vector<Part> waiting;
    std::vector<Written> written;   // the latest changes
    const std::uint64_t serial = CountSerial();
    bool isExact = false;
    unsigned id = 0, frameBuffer = 0;
    int shownAt = 0, neededAt = 0;   // the frame that last showed the texture, and the frame that will probably need it
};

}  // namespace Engine
