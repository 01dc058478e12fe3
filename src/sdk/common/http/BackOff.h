#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/core/Random.h"

namespace Vantor::CommonSdk {

// Decides how many milliseconds to wait before the next request to a server that has failed.
class IBackOff {
public:
    virtual ~IBackOff() = default;

    virtual void Reset() = 0;   // call this after a success
    virtual int NextBackOff() = 0;
};

class FixedBackoff : public IBackOff {
public:
    explicit FixedBackoff(int backoff) : backoff(backoff) {}

    void Reset() override {}
    int NextBackOff() override { return backoff; }

private:
    const int backoff;
};

// The delay grows with each failure. It is also random, so that clients that failed at the same time don't all return
// at the same time.
class ExponentialBackOff : public IBackOff {
public:
    explicit ExponentialBackOff(std::int64_t initialBackOff = 10'000, std::int64_t maxBackOff = 300'000,
                                float randomizationFactor = 0.5f, float multiplier = 2)
        : initialBackOff(initialBackOff), maxBackOff(maxBackOff), randomizationFactor(randomizationFactor),
          multiplier(multiplier) {}

    void Reset() override { currentBackOff = initialBackOff; }
    // Returns a random delay in milliseconds. On average, each delay is longer than the one before, up to the maximum.
    int NextBackOff() override {
        const auto current = static_cast<float>(currentBackOff), limit = static_cast<float>(maxBackOff);
        const float delta = randomizationFactor * current;
        currentBackOff = static_cast<std::int64_t>(std::min(limit, multiplier * current));
        return Engine::Random::Range(static_cast<int>(current - delta), static_cast<int>(std::min(limit, current + delta)));
    }

private:
    const std::int64_t initialBackOff, maxBackOff;
    const float randomizationFactor, multiplier;
    std::int64_t currentBackOff = initialBackOff;
};

}  // namespace Vantor::CommonSdk
