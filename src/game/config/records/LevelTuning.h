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
    std::vector<float> difficulty;   // of startLevel, the next…

    FIELDS_AFTER(Segmentable, startLevel, hardLevels, difficulty)
};

// What is set takes the place of the level's own value.
struct DifficultyForLevel {
    int level = 0;   // counted from 1 over all cities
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
    int index = 0;   // from this level on, counted from 0 over all cities
    int minRetryCountHard = 0;
};

// How many tiles to collect a level shows during a micro event that asks for them, by the size of its board.
struct WmWeight {
    std::optional<float> min, max;
    std::optional<float> value;
};

struct Watermark : Segmentable {
    int minTiles = 0, maxTiles = 0;
    std::vector<WmWeight> weight;
    std::optional<bool> onWonLevels;

    const WmWeight* GetWeight() const;   // by chance

    FIELDS_AFTER(Segmentable, minTiles, maxTiles, weight, onWonLevels)
};

enum class LevelEndGiftType { Normal, TileSet, TileSetHard };

struct LevelEndGift : Segmentable {
    std::string levelType;
    std::optional<int> minLevel, maxLevel;   // the last one is not included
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

// When to point at a match while few are left, and for how long to wait.
struct LowPossibleMatchIndicator : Segmentable {
    std::optional<int> minMatchCount;
    float highLightDelay = 0;
    float highLightDelayILB = 0;
    std::optional<float> levelClearancePercentage;

    FIELDS_AFTER(Segmentable, minMatchCount, highLightDelay, highLightDelayILB, levelClearancePercentage)
};

// What bombs for the start of a level do for some players.
struct PlbSegmentation : Segmentable {
    int numberofPairReplaced = 0;
    int numberofPairsMatched = 0;

    FIELDS_AFTER(Segmentable, numberofPairReplaced, numberofPairsMatched)
};

// The offer to go on with more boosters once no match is left.
struct OOMWithExtraBooster : Segmentable {
    struct Settings {
        int retries = 0;
        int overridePrice = 0;
        std::string booster1, booster2, booster3;   // "None" is none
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
