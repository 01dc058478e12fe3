#include "engine/core/Random.h"

#include <random>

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

void Random::Seed(std::uint32_t seed) { GetGenerator().seed(seed); }

}  // namespace Engine
