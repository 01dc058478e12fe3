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
        int blastedPairs = 2;   // by each of them
    };
    struct BoostScore {
        float secondsActive = 0;
        int tileCount = 0;
    };
    struct Heart {   // a document that forgets them leaves everybody the usual ones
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

    // Only experiments set them.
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

    // The chance of a shuffle that can be won. It grows with each one in the level.
    float GetCurrentWinChance(int absoluteLevelIndex, int continueCount) const;
};

// How much a booster helps, and for how many won levels.
struct BoostWinChanceGainDefinition {
    std::string boost;
    float winChanceGain = 0;
    int levelCountForMaxGain = 0;
    int levelCountForDecreasingGain = 0;
};

// Goods that a player has plenty of are exchanged for gold.
struct ConsumablesBalancingConfig {
    struct Threshold {
        int low = 0, high = 0;
    };

    std::map<GoodType, Threshold> thresholds;
    float goldExchangeRate = 0;
    float fallbackGoldExchangeRate = 0;   // where nothing else would be left
};

}  // namespace Corvex
