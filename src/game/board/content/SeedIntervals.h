#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <vector>

namespace Corvex::Zuzivaz {

// A seed that was played many times, and how that went. All zero: none.
struct Seed {
    std::int32_t seed = 0;
    float winChance = 0;
    float minTilesPlayedWhenLostPCT = 0;   // shares from 0 to 1
    float maxTilesPlayedWhenLostPCT = 0;
    float avgTilesPlayedWhenLostPCT = 0;
    std::int32_t sampleSize = 0;
    bool solvabilityNotGuaranteed = false;
    bool isBlacklisted = false;
    bool isAdjusted = false;
    std::int32_t updatedDate = 0;

    bool operator==(const Seed&) const = default;
};

struct SeedInterval {
    static constexpr int MinSeedsPerInterval = 1;   // for the tools that fill them
    static constexpr int AbsoluteMaxSeedsPerInterval = 5;

    std::vector<Seed> seeds;
};

// The seeds of one layout, grouped by the chance to win them. Each interval reaches from the one before up to its own
// bound; the first holds what was never won.
struct SeedIntervals {
    static constexpr std::array<float, 16> IntervalSteps = {
        0, 0.05f, 0.1f, 0.15f, 0.2f, 0.25f, 0.3f, 0.35f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f, 0.9f, 0.999f, 1};

    static std::size_t GetIntervalIndexForWinChance(float winChance);
    static int GetMinSeedsPerBucket();
    static bool IsZeroWinChance(float winChance);

    std::array<SeedInterval, IntervalSteps.size()> intervals;
    bool skipSampling = false;   // somebody chose them by hand: they aren't measured anew

    void Add(const Seed& seed) { intervals[GetIntervalIndexForWinChance(seed.winChance)].seeds.push_back(seed); }

    bool HasWinChanceIntervalEnoughSeeds(float winChance) const;
    int GetFilledIntervalIndexForWinChance(float winChance) const;   // the nearest that can be used, or -1
    Seed GetRandomSeedForWinChance(float winChance) const;
    Seed GetSeed(std::int32_t seed) const;

private:
    bool HasEnoughSeeds(std::size_t index, int minimum) const {
        return std::ssize(intervals[index].seeds) >= minimum;
    }
};

// Seeds that an experiment hands out, with win rates of its own.
struct LevelSeedsAdjustment {
    struct SeedsAdjustment {
        std::int32_t seed = 0;
        float winRate = 0;
    };

    std::vector<SeedsAdjustment> seedsAdjustmentList;

    void AddAdjustment(std::int32_t seed, float winRate);   // or changes the one of that seed
};

}  // namespace Corvex::Zuzivaz
