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

// Reads a texture file that was made by the build: a picture and its mipmaps, compressed together.
class PackedPixels {
public:
    explicit PackedPixels(const std::string& path);
    ~PackedPixels();

    bool Read(std::span<std::uint8_t> pixels);   // reads the next pixels; if the file is damaged, clears them and returns false

private:
    void ReadPiece();

    std::ifstream file;
    ZSTD_DCtx_s* unpacker;
    std::vector<char> piece;                     // the file is read and decompressed in pieces
    std::size_t pieceBytes = 0, usedBytes = 0;   // length of the piece; how much of it is already decompressed
    bool isGood = true;
};

// Decompresses a texture file on a worker thread, for a picture that will soon be shown.
//
// If the driver renders in software, the texture needs memory of the same size. Getting new memory from the system
// takes longer than decompressing the file. So the worker also allocates `reservedMemory`, and Take() frees it again. The driver
// can then reuse this memory for the texture.
class PreloadedPixels {
public:
    using Bytes = std::unique_ptr<std::uint8_t[]>;

    // Keeps `filesInUse` until the file is read, so that the file isn't deleted before.
    static std::shared_ptr<PreloadedPixels> Begin(std::string path, std::size_t bytes, std::shared_ptr<const void> filesInUse);

    bool IsDone() const { return step == Step::Done; }

    // Returns the pixels, and waits for the worker if necessary. Returns null if the worker hasn't started yet or has
    // failed. Then the caller has to read the file itself.
    Bytes Take();

private:
    enum class Step { Waiting, Running, Done, Taken };
    void Run(const std::string& path, std::size_t bytes);

    std::atomic<Step> step = Step::Waiting;
    Bytes pixels;           // null if the file is damaged
    Bytes reservedMemory;   // Take() frees this memory, so that the driver can use it
};

}  // namespace Engine
