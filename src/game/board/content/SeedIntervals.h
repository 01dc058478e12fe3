#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <vector>

namespace Corvex::Zuzivaz {

// A seed, and the results of playing its board many times. If all fields are 0, there is no seed.
struct Seed {
    std::int32_t seed = 0;
    float winChance = 0;
    float minTilesPlayedWhenLostPCT = 0;   // for lost games: how much of the board was cleared, from 0 to 1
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
    static constexpr int MinSeedsPerInterval = 1;   // only used by tools
    static constexpr int AbsoluteMaxSeedsPerInterval = 5;

    std::vector<Seed> seeds;
};

// The seeds of a level, grouped by their chance to win. Each step is the upper limit of an interval. The first interval
// contains the seeds that were never won.
struct SeedIntervals {
    static constexpr std::array<float, 16> IntervalSteps = {
        0, 0.05f, 0.1f, 0.15f, 0.2f, 0.25f, 0.3f, 0.35f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f, 0.9f, 0.999f, 1};

    static std::size_t GetIntervalIndexForWinChance(float winChance);
    static int GetMinSeedsPerBucket();
    static bool IsZeroWinChance(float winChance);

    std::array<SeedInterval, IntervalSteps.size()> intervals;
    bool skipSampling = false;   // tools don't replace these seeds, because they were chosen by hand

    void Add(const Seed& seed) { intervals[GetIntervalIndexForWinChance(seed.winChance)].seeds.push_back(seed); }

    bool HasWinChanceIntervalEnoughSeeds(float winChance) const;
    int GetFilledIntervalIndexForWinChance(float winChance) const;   // the nearest interval with enough seeds, or -1
    Seed GetRandomSeedForWinChance(float winChance) const;
    Seed GetSeed(std::int32_t seed) const;

private:
    bool HasEnoughSeeds(std::size_t index, int minimum) const {
        return std::ssize(intervals[index].seeds) >= minimum;
    }
};

// The only seeds that players in a certain experiment get in a level, with the chance to win for each seed.
struct LevelSeedsAdjustment {
    struct SeedsAdjustment {
        std::int32_t seed = 0;
        float winRate = 0;
    };

    std::vector<SeedsAdjustment> seedsAdjustmentList;

    void AddAdjustment(std::int32_t seed, float winRate);   // if the seed is already in the list, only changes its winRate
};

}  // namespace Corvex::Zuzivaz
