#pragma once

#include <atomic>
#include <cstdint>
#include <fstream>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct ZSTD_DCtx_s;

namespace Engine {

// A file of pixels that the build made: a picture and its smaller copies one after another, compressed as one.
class PackedPixels {
public:
    explicit PackedPixels(const std::string& path);
    ~PackedPixels();

    bool Read(std::span<std::uint8_t> pixels);   // the next ones; false, and clear ones, if the file is damaged

private:
    std::ifstream file;
    ZSTD_DCtx_s* unpacker;
    std::vector<char> piece;
    std::size_t at = 0, end = 0;   // of what is left of the piece
    bool isGood = true;
};

// Unpacks such a file on a worker's thread, for a picture that will soon be shown.
//
// Memory that a program touches for the first time takes longer than all else here, and where the driver paints in software,
// a texture lies in such memory. So the worker touches as much for it, too; who takes the pixels makes the texture at once.
class UnpackedAhead {
public:
    using Bytes = std::unique_ptr<std::uint8_t[]>;

    // Keeps the files from being deleted meanwhile.
    static std::shared_ptr<UnpackedAhead> Begin(std::string path, std::size_t bytes, std::shared_ptr<const void> filesInUse);

    bool IsDone() const { return step == Step::Done; }

    // Waits if they are just being unpacked. None if that hasn't begun, or has failed: then whoever asks does it himself.
    Bytes Take();

private:
    enum class Step { Waiting, Running, Done, Taken };
    void Run(const std::string& path, std::size_t bytes);

    std::atomic<Step> step = Step::Waiting;
    Bytes pixels;   // none if the file is damaged
    Bytes room;     // for the texture
};

}  // namespace Engine
