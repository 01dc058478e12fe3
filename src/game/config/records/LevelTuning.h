#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"

namespace Corvex {

struct DifficultyCurve : Segmentable {
    int startLevel = 0;
    std::vector<int> hardLevels;
    std::vector<float> difficulty;   // for startLevel and the levels after it

    FIELDS_AFTER(Segmentable, startLevel, hardLevels, difficulty)
};

// Changes the difficulty of a single level. Fields without a value don't change anything.
struct DifficultyForLevel {
    int level = 0;   // counted across all cities, starting from 1
    std::optional<float> difficultyTarget;
    std::optional<bool> isHard, isMarkedHard;
    std::optional<int> retryThreshold;
    std::optional<float> zeroBucketProb;
};

struct DifficultyTuning : Segmentable {
    std::vector<DifficultyForLevel> difficultyForLevel;

    FIELDS_AFTER(Segmentable, difficultyForLevel)
};

struct LevelRetryInformation {
    int index = 0;   // the first level that this applies to, counted across all cities, starting from 0
    int minRetryCountHard = 0;
};

// The percentage of tiles in a level that have a firefly, as a random number from `min` to `max`. `value` is the weight
// of this entry in the random choice between all entries.
struct WmWeight {
    std::optional<float> min, max;
    std::optional<float> value;
};

struct Watermark : Segmentable {
    int minTiles = 0, maxTiles = 0;
    std::vector<WmWeight> weight;
    std::optional<bool> onWonLevels;

    const WmWeight* ChooseRandomShare() const;

    FIELDS_AFTER(Segmentable, minTiles, maxTiles, weight, onWonLevels)
};

enum class LevelEndGiftType { Normal, TileSet, TileSetHard };

struct LevelEndGift : Segmentable {
    std::string levelType;
    std::optional<int> minLevel, maxLevel;   // maxLevel is exclusive
    std::string tier1Id, tier2Id, tier3Id;
    std::string finalTileSet;

    std::optional<LevelEndGiftType> GetLevelType() const;
    const std::string& GetBundleIdByTier(int tier) const;

    FIELDS_AFTER(Segmentable, levelType, minLevel, maxLevel, tier1Id, tier2Id, tier3Id, finalTileSet)
};

struct DynamicChallenge : Segmentable {
    std::string name;
    std::string challengeType;
    int minLevel = 0, minWorld = 0;
    std::vector<int> goals;

    FIELDS_AFTER(Segmentable, name, challengeType, minLevel, minWorld, goals)
};

struct DynamicFtue : Segmentable {
    std::string name;
    int level = 0, world = 0;

    FIELDS_AFTER(Segmentable, name, level, world)
};

// When to highlight a match because only a few are left, and after how many seconds.
struct LowPossibleMatchIndicator : Segmentable {
    std::optional<int> minMatchCount;
    float highLightDelay = 0;
    float highLightDelayILB = 0;
    std::optional<float> levelClearancePercentage;

    FIELDS_AFTER(Segmentable, minMatchCount, highLightDelay, highLightDelayILB, levelClearancePercentage)
};

// Changes the effect of pre-level bombs for some players.
struct PlbSegmentation : Segmentable {
    int numberofPairReplaced = 0;
    int numberofPairsMatched = 0;

    FIELDS_AFTER(Segmentable, numberofPairReplaced, numberofPairsMatched)
};

// When no match is left, the player can buy additional boosters to continue.
struct OOMWithExtraBooster : Segmentable {
    struct Settings {
        int retries = 0;
        int overridePrice = 0;
        std::string booster1, booster2, booster3;   // "None" means no booster
    };

    std::vector<Settings> settings;
    int dogTilesAmount = 0, bombTilesAmount = 0, hintTilesAmount = 0;

    FIELDS_AFTER(Segmentable, settings, dogTilesAmount, bombTilesAmount, hintTilesAmount)
};

struct CasualTileset : Segmentable {
    bool swapPositions = false;

    FIELDS_AFTER(Segmentable, swapPositions)
};

}  // namespace Corvex
