#include "engine/graphics/PackedPixels.h"

#include <gtest/gtest.h>
#include <zstd.h>

#include <filesystem>
#include <numeric>

#include "engine/platform/Files.h"

namespace Engine {

// Take() waits while the worker is unpacking. If the worker hasn't started yet, Take() returns null.
TEST(PackedPixels, UnpackingOnAnotherThreadGivesTheSamePixels) {
    const std::filesystem::path path = std::filesystem::temp_directory_path() / fmt::format("pixels-{}", getpid());
    std::vector<std::uint8_t> pixels(1 << 20);
    std::iota(pixels.begin(), pixels.end(), std::uint8_t(1));
    std::string packed(ZSTD_compressBound(pixels.size()), ' ');
    packed.resize(ZSTD_compress(packed.data(), packed.size(), pixels.data(), pixels.size(), 1));
    Files::Write(path, packed);

    std::vector<std::uint8_t> read(pixels.size());
    PackedPixels file(path);
    EXPECT_TRUE(file.Read(std::span(read).first(1000)));
    EXPECT_TRUE(file.Read(std::span(read).subspan(1000)));
    EXPECT_EQ(read, pixels);
    for (int i = 0; i < 50; ++i) {
        const auto preloaded = PreloadedPixels::Begin(path, pixels.size(), nullptr);
        while (i % 3 == 0 && !preloaded->IsDone()) std::this_thread::yield();
        if (const auto unpacked = preloaded->Take()) EXPECT_TRUE(std::equal(pixels.begin(), pixels.end(), unpacked.get()));
    }

    Files::Write(path, packed.substr(0, packed.size() / 2));
    const auto damaged = PreloadedPixels::Begin(path, pixels.size(), nullptr);
    while (!damaged->IsDone()) std::this_thread::yield();
    EXPECT_FALSE(damaged->Take());
    EXPECT_FALSE(PackedPixels(path).Read(read));
    EXPECT_EQ(read, std::vector<std::uint8_t>(pixels.size()));
    std::filesystem::remove(path);
}

}  // namespace Engine
