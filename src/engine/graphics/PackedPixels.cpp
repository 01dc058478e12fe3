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

// Fills `pixels` with the next pixels of a compressed texture file. If the file is damaged, clears them and returns false.
bool PackedPixels::Read(std::span<std::uint8_t> pixels) {
    ZSTD_outBuffer to = {pixels.data(), pixels.size(), 0};
    while (isGood && to.pos < to.size) {
        if (at == end) {
            file.read(piece.data(), static_cast<std::streamsize>(piece.size()));
            at = 0;
            end = static_cast<std::size_t>(file.gcount());
        }
        ZSTD_inBuffer from = {piece.data(), end, at};
        const std::size_t posBefore = to.pos;
        const bool hasFailed = ZSTD_isError(ZSTD_decompressStream(unpacker, &to, &from));
        const bool isTooShort = end == 0 && to.pos == posBefore;   // the file has ended
        isGood = !hasFailed && !isTooShort;
        at = from.pos;
    }
    if (!isGood) std::ranges::fill(pixels, 0);
    return isGood;
}

// Starts to decompress a texture file on a worker thread. `bytes` is the size of its pixels. As long as the worker needs the file,
// `filesInUse` prevents it from being deleted.
//
// New memory is slow when it is first written to. So the worker also writes to as much memory as the driver will need for the
// texture (`reservedMemory`), and Take() frees it for the driver.
std::shared_ptr<PreloadedPixels> PreloadedPixels::Begin(std::string path, std::size_t bytes,
                                                        std::shared_ptr<const void> filesInUse) {
    static Worker worker;
    const auto preloaded = std::make_shared<PreloadedPixels>();
    preloaded->pixels = std::make_unique_for_overwrite<std::uint8_t[]>(bytes);
    preloaded->reservedMemory = std::make_unique_for_overwrite<std::uint8_t[]>(GetTextureBytes(bytes));
    worker.Run([preloaded, path = std::move(path), bytes, filesInUse = std::move(filesInUse)] { preloaded->Run(path, bytes); });
    return preloaded;
}

// Decompresses the texture file. Runs on the worker thread, and does nothing if Take() was called before.
void PreloadedPixels::Run(const std::string& path, std::size_t bytes) {
    auto expected = Step::Waiting;
    if (!step.compare_exchange_strong(expected, Step::Running)) return;
    if (!PackedPixels(path).Read({pixels.get(), bytes})) pixels = nullptr;
    // The driver will soon need as much memory for the texture. New memory is slow when it is first written to. So that is done
    // here, on the worker thread, and Take() frees the memory just before the driver needs it.
    std::memset(reservedMemory.get(), 0, GetTextureBytes(bytes));
    step = Step::Done;
    step.notify_all();
}

// Returns the decompressed pixels, and waits for the worker thread if it is reading them. Returns null if the worker has failed or
// hasn't begun. The caller then has to read the file itself, and the worker skips it.
PreloadedPixels::Bytes PreloadedPixels::Take() {
    auto expected = Step::Waiting;
    const bool hasBegun = !step.compare_exchange_strong(expected, Step::Taken);
    if (hasBegun) step.wait(Step::Running);
    reservedMemory = nullptr;   // the driver needs as much memory for the texture, and gets it faster if some was just freed
    return hasBegun ? std::move(pixels) : nullptr;
}

}  // namespace Engine
