#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace Corvex::Zuzivaz::Helper {

// The chance that boards are built from: one seed gives the same sequence on every device and in every build, for good.
// It is Knuth's subtractive generator with this game's own seeding and scaling, so every detail here is a format.
class Random {
public:
    Random();   // from the clock
    explicit Random(std::int32_t seed);

    // Each takes one step, whatever the result; a range wider than 2^31 - 1 takes two. The upper bound is excluded.
    std::int32_t Next() { return InternalSample(); }
    std::int32_t Next(std::int32_t maxValue);
    std::int32_t Next(std::int32_t minValue, std::int32_t maxValue);
    double NextDouble() { return Sample(); }

    void NextBytes(std::span<std::uint8_t> buffer);   // one step a byte

private:
    std::int32_t InternalSample();
    double Sample();
    double GetSampleForLargeRange();

    int inext = 0;
    int inextp = 21;
    std::array<std::int32_t, 56> seedArray = {};   // the first entry is never used
};

}  // namespace Corvex::Zuzivaz::Helper
