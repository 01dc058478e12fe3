#pragma once

#include <vector>

#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

// The catalogue of all levels, with just enough of each to choose one for an event.
struct AllLevelsData {
    struct InternalLevelData {
        LevelData::FeatureFlags features = LevelData::FeatureFlags::None;
        WorldLevelIndex index;
        std::vector<int> intervalSeedCounts;
        bool isHard = false;
        bool isMarkedHard = false;

        static InternalLevelData Describe(const LevelData& level, WorldLevelIndex index);
        bool HasWinChanceIntervalEnoughSeeds(float winChance) const;
    };

    std::vector<InternalLevelData> levels;

    // Picks leave out the first levels, which teach.
    int GetMinLevel() const;
    int GetMinEOCLevel() const;

    // For tile-set events: one that can be as hard as asked and has no features that the player doesn't know yet.
    WorldLevelIndex FetchRandomLevel(float targetChance) const;
    // For the end-of-content tournament: the same for all its players who have come as far.
    WorldLevelIndex FetchRandomEOCLevel() const;
};

AllLevelsData LoadAllLevels();   // tools/levels writes it

}  // namespace Corvex::Zuzivaz
