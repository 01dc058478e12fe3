#include "game/board/content/SeedIntervals.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "game/board/model/IBoardHost.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"

namespace Corvex::Zuzivaz {

std::size_t SeedIntervals::GetIntervalIndexForWinChance(float winChance) {
    const auto step = std::ranges::lower_bound(IntervalSteps, winChance);
    return std::min<std::size_t>(step - IntervalSteps.begin(), IntervalSteps.size() - 1);
}

int SeedIntervals::GetMinSeedsPerBucket() {
    const DifficultyParamsEvent* params = IBoardHost::Get() ? IBoardHost::Get()->GetDifficultyParams() : nullptr;
    return params && params->minimumSeedsPerBucket > 0 ? params->minimumSeedsPerBucket : 1;
}

bool SeedIntervals::HasWinChanceIntervalEnoughSeeds(float winChance) const {
    return HasEnoughSeeds(GetIntervalIndexForWinChance(winChance), GetMinSeedsPerBucket());
}

// A level has many seeds, and each seed is a different board. They are sorted into intervals by how often their boards were won in
// tests. Returns the interval that comes nearest to `winChance` (0 to 1) among those with enough seeds, or -1 if there is none.
int SeedIntervals::GetFilledIntervalIndexForWinChance(float winChance) const {
    const int minSeeds = GetMinSeedsPerBucket();
    const auto isUsable = [&](std::size_t interval) {
        const bool wasNeverWon = interval == 0;
        const bool isIntended = !wasNeverWon || IsZeroWinChance(winChance);   // players only get such boards on purpose
        return isIntended && HasEnoughSeeds(interval, minSeeds);
    };
    for (float distance = 0; distance < 1; distance += 0.01f) {
        for (const float chance : {winChance - distance, winChance + distance}) {
            const std::size_t interval = GetIntervalIndexForWinChance(chance);
            if (isUsable(interval)) return static_cast<int>(interval);
        }
    }
    return -1;
}

// Returns one of the seeds whose chance to win is nearest to `winChance`. In an experiment, some seeds are on a blacklist.
Seed SeedIntervals::GetRandomSeedForWinChance(float winChance) const {
    const int index = GetFilledIntervalIndexForWinChance(winChance);
    if (index < 0) {
        Engine::Log::Warning("No seed for winChance found!");
        return {};
    }
    const std::vector<Seed>& all = intervals[index].seeds;
    std::vector<Seed> allowed = all;
    const IBoardHost* host = IBoardHost::Get();
    if (host && host->UsesBlacklist()) std::erase_if(allowed, [](const Seed& seed) { return seed.isBlacklisted; });
    return Extension::GenericEnumerableExtensions::Random(allowed.empty() ? all : allowed);   // the player needs some board
}

// Returns what is known about the board with this seed, or an empty Seed if the level doesn't contain it.
Seed SeedIntervals::GetSeed(std::int32_t seed) const {
    for (const SeedInterval& interval : intervals) {
        const auto found = std::ranges::find(interval.seeds, seed, &Seed::seed);
        if (found != interval.seeds.end()) return *found;
    }
    return {};
}

bool SeedIntervals::IsZeroWinChance(float winChance) { return Engine::IsNearly(winChance, 0); }

void LevelSeedsAdjustment::AddAdjustment(std::int32_t seed, float winRate) {
    auto adjustment = std::ranges::find(seedsAdjustmentList, seed, &SeedsAdjustment::seed);
    if (adjustment == seedsAdjustmentList.end()) adjustment = seedsAdjustmentList.insert(adjustment, {seed});
    adjustment->winRate = winRate;
}

}  // namespace Corvex::Zuzivaz
