#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Math.h"

namespace Engine {

class UnpackedAhead;

// Pixels for the graphics card: red, green, blue, opacity, with the colours multiplied by the opacity; rows from the
// bottom up. They are handed over when they are first drawn, so that the same code runs where nothing is drawn.
//
// Those that the build made can be read again, so they make room: when one is loaded and all together take more than
// the limit, those that were shown longest ago go, and large ones sooner.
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
    void SetExact() { isExact = true; }   // before it is drawn: pixel upon pixel, and nothing mixed

    // Who will soon show it has it unpacked on another thread meanwhile.
    void LoadAhead();
    static bool IsLoadingAhead();   // some of them aren't there yet
    bool IsLoaded() const { return id != 0; }

    // Who keeps what was painted with it asks whether it has changed. Moments count what is written to any texture.
    std::uint64_t GetSerial() const { return serial; }   // no other ever has it
    static int GetMoment();
    bool IsWritten(int since, Rect area = {{0, 0}, {1, 1}}) const;
    void MarkWritten(Rect area = {{0, 0}, {1, 1}});

    static constexpr std::size_t limit = 96 << 20;   // bytes
    static std::size_t GetLoadedBytes();             // of all that the graphics card holds
    static void DropUnseen();                        // what the last frame didn't show

    // For the renderer.
    static void BeginFrame();
    void MarkShown();   // also where it needn't be painted again
    unsigned GetId();
    unsigned GetFrameBuffer();   // to draw into it

private:
    struct Part {
        int x, y, width, height;
        std::vector<std::uint8_t> pixels;
    };
    struct Written {
        Rect area;
        int moment;
    };
    void Load();
    void Unload();
    void FillWith(const std::uint8_t* unpacked);   // none: reads the file
    static void TakeExpected();
    static void MakeRoom(std::size_t bytes, int unseenSince);
    std::size_t GetBytes() const;
    static std::uint64_t CountSerial();

    std::string file;   // made by the build, with its smaller copies
    int width, height;
    std::shared_ptr<const void> filesInUse;   // keeps a pack's from being deleted
    std::shared_ptr<UnpackedAhead> ahead;
    std::vector<Part> waiting;
    std::vector<Written> written;   // the latest parts of it, or all
    const std::uint64_t serial = CountSerial();
    bool isExact = false;
    unsigned id = 0, frameBuffer = 0;
    int shownAt = 0, neededAt = 0;   // frames; the latter is a guess
};

}  // namespace Engine
