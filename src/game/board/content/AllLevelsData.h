#pragma once

#include <vector>

#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

// The list of all levels, with the data that are needed to choose a level for an event.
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

    // Index of the first level that FetchRandomLevel() or FetchRandomEOCLevel() can return. Earlier levels contain tutorials.
    int GetMinLevel() const;
    int GetMinEOCLevel() const;

    // For tile set events: tries to find a level that has boards with the given chance to win, and no features that are new to
    // the player.
    WorldLevelIndex FetchRandomLevel(float targetChance) const;
    // For the tournament after the last city: returns the player's next level. The order is the same for all players.
    WorldLevelIndex FetchRandomEOCLevel() const;
};

AllLevelsData LoadAllLevels();   // reads a file that tools/levels creates

}  // namespace Corvex::Zuzivaz
