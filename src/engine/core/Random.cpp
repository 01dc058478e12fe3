#include "engine/core/Random.h"

#include <random>

#include <fmt/format.h>

namespace Engine {
namespace {

std::mt19937& GetGenerator() {
    static std::mt19937 generator(std::random_device{}());
    return generator;
}

}  // namespace

float Random::Value() { return static_cast<float>(GetGenerator()() / 4294967295.0); }
float Random::Range(float low, float high) { return low + (high - low) * Value(); }

int Random::Range(int low, int high) {
    if (high <= low) return low;
    const auto size = static_cast<std::uint64_t>(static_cast<std::int64_t>(high) - low);
    return static_cast<int>(low + static_cast<std::int64_t>((GetGenerator()() * size) >> 32));
}

// Returns a new ID that is different from all others in the world, such as "3f2b8c1e-52d7-4e0a-9c3b-7a61f0d2b845".
std::string Random::MakeGuid() {
    std::random_device device;   // not the game's own random numbers, because these can be repeated with Seed()
    std::uniform_int_distribution<std::uint64_t> distribution;
    // The ID has 128 random bits, except for a few that the standard for such IDs prescribes: "version 4" and "variant 1".
    const std::uint64_t high = (distribution(device) & ~0xF000ull) | 0x4000;
    const std::uint64_t low = (distribution(device) & ~(3ull << 62)) | 1ull << 63;
    return fmt::format("{:08x}-{:04x}-{:04x}-{:04x}-{:012x}", high >> 32, high >> 16 & 0xFFFF, high & 0xFFFF, low >> 48,
                       low & 0xFFFFFFFFFFFF);
}

void Random::Seed(std::uint32_t seed) { GetGenerator().seed(seed); }

}  // namespace Engine
