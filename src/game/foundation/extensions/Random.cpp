#include "game/foundation/extensions/Random.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <stdexcept>

#include "engine/core/Clock.h"

namespace Corvex::Zuzivaz::Helper {
namespace {

constexpr std::int32_t maxInt = std::numeric_limits<std::int32_t>::max();   // 2^31 - 1

constexpr std::int32_t Subtract(std::int32_t a, std::int32_t b) {
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b));
}

constexpr std::int32_t SubtractInRange(std::int32_t a, std::int32_t b) {
    const std::int32_t difference = Subtract(a, b);
    return difference < 0 ? difference + maxInt : difference;
}

// Returns the next index in the table. Index 0 is unused.
constexpr int Following(int index) { return index >= 55 ? 1 : index + 1; }

}  // namespace

Random::Random() : Random(static_cast<std::int32_t>(Engine::Clock::GetUnixMilliseconds())) {}

// Fills the table of 55 numbers from which InternalSample() calculates all random numbers. The boards of all levels depend on the
// exact sequence, so don't change any constant here. They belong to the algorithm.
Random::Random(std::int32_t seed) {
    constexpr std::int32_t firstNumber = 161803398;
    const std::int32_t positiveSeed = seed == std::numeric_limits<std::int32_t>::min() ? maxInt : std::abs(seed);
    std::int32_t previous = firstNumber - positiveSeed, current = 1;
    seedArray[55] = previous;
    for (int i = 1; i < 55; ++i) {
        seedArray[21 * i % 55] = current;   // steps of 21 reach each position once
        const std::int32_t next = SubtractInRange(previous, current);
        previous = current;
        current = next;
    }
    // Mix the numbers: subtract another one from each, four times.
    for (int pass = 0; pass < 4; ++pass) {
        for (int i = 1; i <= 55; ++i) seedArray[i] = SubtractInRange(seedArray[i], seedArray[1 + (i + 30) % 55]);
    }
}

// Returns the next random number, from 0 to 2^31 - 2. The boards of all levels depend on the exact numbers, so every phone must get
// the same. This is Knuth's subtractive generator. It has a table of numbers. Each result is the difference between two of them,
// and replaces the first.
std::int32_t Random::InternalSample() {
    constexpr std::int32_t maxSample = maxInt - 1;   // with `maxInt`, Sample() would return 1, but it must return less
    replacedIndex = Following(replacedIndex);
    subtractedIndex = Following(subtractedIndex);
    const std::int32_t difference = SubtractInRange(seedArray[replacedIndex], seedArray[subtractedIndex]);   // never negative
    const std::int32_t sample = std::min(difference, maxSample);
    seedArray[replacedIndex] = sample;
    return sample;
}

// Don't replace this with a division by maxInt. The results would differ in the last bit for some values.
double Random::Sample() { return InternalSample() * 4.656612875245797e-10; }

// Returns a number from 0 to 1 with more different values than Sample(), for ranges that are wider than 2^31 - 1.
double Random::GetSampleForLargeRange() {
    constexpr double maxSample = maxInt - 1, valueCount = 2 * maxSample + 1;
    const double value = InternalSample();
    const bool isNegative = InternalSample() % 2 == 0;
    return ((isNegative ? -value : value) + maxSample) / valueCount;
}

std::int32_t Random::Next(std::int32_t maxValue) {
    if (maxValue < 0) throw std::runtime_error("[Sampling.Random] Maximum value is less than zero");
    return static_cast<std::int32_t>(Sample() * maxValue);
}

// Returns a random number from `minValue` to `maxValue` - 1.
std::int32_t Random::Next(std::int32_t minValue, std::int32_t maxValue) {
    if (minValue > maxValue) {
        throw std::runtime_error("[Sampling.Random] Minimum value of random is greater than maximum value");
    }
    const std::int64_t range = std::int64_t(maxValue) - minValue;
    const bool isLargeRange = range > maxInt;   // Sample() has too few different values for it
    const double sample = isLargeRange ? GetSampleForLargeRange() : Sample();
    return static_cast<std::int32_t>(static_cast<std::int64_t>(sample * static_cast<double>(range)) + minValue);
}

void Random::NextBytes(std::span<std::uint8_t> buffer) {
    for (std::uint8_t& byte : buffer) byte = static_cast<std::uint8_t>(InternalSample());
}

}  // namespace Corvex::Zuzivaz::Helper
