#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/config/records/Duration.h"
#include "game/words/GoodType.h"

namespace Corvex {

struct ConsumablesConfiguration {
    struct PowerUpBomb {
        int blastedPairs = 0;
    };
    struct BoostBombs {
        int tileCount = 4;
        int blastedPairs = 2;   // for each bomb
    };
    struct BoostScore {
        float secondsActive = 0;
        int tileCount = 0;
    };
    // The defaults are used if the document has no values.
    struct Heart {
        Duration respawnDuration{"00:30:00"};
        int maxHeartCountToScheduleFullHeartNotification = 2;
        int maxCount = 5;
    };
    struct BoostBunny {
        int tileCount = 0;
    };

    PowerUpBomb powerUpBomb;
    BoostBombs boostBombs;
    BoostScore boostScore;
    Heart heart;
    BoostBunny boostBunny;

    // These values are only set by experiments.
    float GetStormBoostClearPercentage() const;
    int GetStormBoostPreserveMatchesCount() const;
};

struct ShuffleConfiguration {
    struct Chance {
        int minAbsoluteLevelIndex = 0;
        float winChance = 0;
    };

    std::string version;
    int minPlayableTilesAfterShuffle = 0, maxPlayableTilesAfterShuffle = 0;
    int minTilesLeftOnBoard = 0;
    std::vector<Chance> chances;

    // Returns the probability that the board can be won after a shuffle. It increases with each shuffle in the level.
    float GetCurrentWinChance(int absoluteLevelIndex, int continueCount) const;
};

// How much a booster increases the chance to win, and for how many won levels.
struct BoostWinChanceGainDefinition {
    std::string boost;
    float winChanceGain = 0;
    int levelCountForMaxGain = 0;
    int levelCountForDecreasingGain = 0;
};

// If the player has plenty of a good, the game replaces it with gold.
struct ConsumablesBalancingConfig {
    struct Threshold {
        int low = 0, high = 0;
    };

    std::map<GoodType, Threshold> thresholds;
    float goldExchangeRate = 0;
    float fallbackGoldExchangeRate = 0;   // used instead of goldExchangeRate if the bundle would be empty with that rate
};

}  // namespace Corvex
