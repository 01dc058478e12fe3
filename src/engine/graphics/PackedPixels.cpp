#include "engine/graphics/PackedPixels.h"

#include <zstd.h>

#include <algorithm>
#include <cstring>

#include "engine/core/Worker.h"

namespace Engine {
namespace {

// How much memory a texture needs. Drivers may use a little more than the pixels.
constexpr std::size_t GetTextureBytes(std::size_t bytes) { return bytes + bytes / 16 + (64 << 10); }

}  // namespace

PackedPixels::PackedPixels(const std::string& path)
    : file(path, std::ios::binary), unpacker(ZSTD_createDCtx()), piece(ZSTD_DStreamInSize()) {}
PackedPixels::~PackedPixels() { ZSTD_freeDCtx(unpacker); }

// Fills `pixels` with the next pixels of a compressed texture file, which is read in pieces. If the file is damaged, clears them
// and returns false.
bool PackedPixels::Read(std::span<std::uint8_t> pixels) {
    ZSTD_outBuffer to = {pixels.data(), pixels.size(), /*pos=*/0};
    while (isGood && to.pos < to.size) {
        const bool isPieceUsedUp = usedBytes == pieceBytes;
        if (isPieceUsedUp) ReadPiece();
        const bool hasFileEnded = pieceBytes == 0;   // there was no further piece
        ZSTD_inBuffer from = {piece.data(), pieceBytes, usedBytes};
        const std::size_t posBefore = to.pos;
        const bool hasFailed = ZSTD_isError(ZSTD_decompressStream(unpacker, &to, &from));
        usedBytes = from.pos;
        // After the end of the file, ZSTD can still return pixels that it has kept. If there are none left, the file is too short.
        const bool isTooShort = hasFileEnded && to.pos == posBefore;
        isGood = !hasFailed && !isTooShort;
    }
    if (!isGood) std::ranges::fill(pixels, 0);
    return isGood;
}

// Reads the next piece of the file. At the end of the file, the piece is empty.
void PackedPixels::ReadPiece() {
    file.read(piece.data(), static_cast<std::streamsize>(piece.size()));
    usedBytes = 0;
    pieceBytes = static_cast<std::size_t>(file.gcount());
}

// Called for a picture that will soon be shown. Starts to decompress its texture file on a worker thread, so that the frame that
// shows the picture isn't delayed. Take() returns the result. `bytes` is the size of the decompressed pixels. `filesInUse` prevents
// the file from being deleted before it is read.
std::shared_ptr<PreloadedPixels> PreloadedPixels::Begin(std::string path, std::size_t bytes,
                                                        std::shared_ptr<const void> filesInUse) {
    static Worker worker;
    const auto preloaded = std::make_shared<PreloadedPixels>();
    preloaded->pixels = std::make_unique_for_overwrite<std::uint8_t[]>(bytes);
    preloaded->reservedMemory = std::make_unique_for_overwrite<std::uint8_t[]>(GetTextureBytes(bytes));   // see Run()
    worker.Run([preloaded, path = std::move(path), bytes, filesInUse = std::move(filesInUse)] { preloaded->Run(path, bytes); });
    return preloaded;
}

// Decompresses a texture file on the worker thread. `bytes` is the size of its pixels.
void PreloadedPixels::Run(const std::string& path, std::size_t bytes) {
    auto expected = Step::Waiting;
    const bool isStillWanted = step.compare_exchange_strong(expected, Step::Running);
    if (!isStillWanted) return;   // the main thread couldn't wait, and has read the file itself
    const bool isGood = PackedPixels(path).Read({pixels.get(), bytes});
    if (!isGood) pixels = nullptr;
    // The graphics driver will soon allocate memory for its own copy of the texture. Memory from the system is slow when it is
    // first written to, so this thread does that in advance. Take() then frees this memory, and the driver gets it.
    std::memset(reservedMemory.get(), 0, GetTextureBytes(bytes));
    step = Step::Done;
    step.notify_all();   // Take() may be waiting
}

// Called when a picture is shown whose file is being decompressed on a worker thread. Returns its pixels, and waits for the worker
// if necessary. If the worker hasn't begun yet, returns null, because it may still be busy with other files. The caller then has to
// read the file itself. The result is also null if the file is damaged.
PreloadedPixels::Bytes PreloadedPixels::Take() {
    auto expected = Step::Waiting;
    const bool hasBegun = !step.compare_exchange_strong(expected, Step::Taken);   // `Taken` tells the worker to skip this file
    if (hasBegun) step.wait(Step::Running);
    reservedMemory = nullptr;   // the graphics driver needs memory for the texture now, and gets it faster if some was just freed
    return hasBegun ? std::move(pixels) : nullptr;
}

}  // namespace Engine
