#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace Corvex::Zuzivaz::Helper {

// Generates the random numbers for boards. The same seed must give the same sequence on every device and in every
// version, because levels depend on it. This is Knuth's subtractive generator with a different seeding and scaling, so
// don't change any detail.
class Random {
public:
    Random();   // seeded with the current time
    explicit Random(std::int32_t seed);

    // Each call advances the generator by one step, or by two steps if the range is wider than 2^31 - 1. The upper bound
    // is exclusive.
    std::int32_t Next() { return InternalSample(); }
    std::int32_t Next(std::int32_t maxValue);
    std::int32_t Next(std::int32_t minValue, std::int32_t maxValue);
    double NextDouble() { return Sample(); }

    void NextBytes(std::span<std::uint8_t> buffer);   // one step for each byte

private:
    std::int32_t InternalSample();
    double Sample();
    double GetSampleForLargeRange();

    int replacedIndex = 0, subtractedIndex = 21;   // in seedArray, for InternalSample()
    std::array<std::int32_t, 56> seedArray = {};   // the first entry is unused
};

}  // namespace Corvex::Zuzivaz::Helper
