#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <typeindex>
#include <vector>

#include "game/board/content/SeedIntervals.h"
#include "game/board/model/TilesDefinition.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {
struct DifficultyForLevel;
}

namespace Corvex::Zuzivaz {

enum class ChallengeType;

enum class LevelDataTag { NewDogTile };

// The chance to win that a player should have, and where it comes from.
struct TargetWinChance {
    float winChance = 0;
    bool isZeroBucketDrawn = false;   // by chance, a board that was never won
    std::string source;
};

struct LevelSeed {
    Seed seed;
    std::string zeroBucketDraws;   // "0,1": by the caller, and for this seed
    float targetWinChance = 0;
    std::string source;
};

// One level: its layout, what its board is dealt from, how hard it is and the seeds that were measured.
class LevelData {
public:
    enum class FeatureFlags {
        None = 0, Teddy = 1, Gold = 2, Time = 4, Stone = 8, SuperStone = 16, FriendlyStone = 32, BlockTile = 64,
        Luggage = 128, OpaqueEnvelope = 256, OpaqueSuperEnvelope = 512, Bunny = 1024
    };

    void Init(float newCurveValue, WorldLevelIndex index, int number);
    void CheckAsserts() const;

    GoalDefinition GetGoalDefinition() const;
    int GetUserPlayableTileCount() const;
    FeatureFlags GetFeatures() const;
    std::array<std::string, 2> GetHashes() const { return {hashString, hashStringNoScore}; }
    bool HasTag(LevelDataTag tag) const;

    // What the configuration sets for this level takes the place of what is stored.
    bool IsHard() const;
    bool IsMarkedHard() const;
    bool IsLevelNeverCompletedBefore() const;
    bool HasGoal(int starCount, ChallengeType goal) const;   // a player with so many stars here can advance it

    // The board to play. Retries, and a level that was won before, make hard levels easier.
    LevelSeed GetSeedForLevel(bool retryThresholdReached, bool alreadyWon, bool useZeroBucketProbability,
                              bool zeroBucketDrawn);
    TargetWinChance GetTargetWinChanceForLevel(bool retryThresholdReached, bool alreadyWon,
                                               bool useZeroBucketProbability);
    Seed GetSeedForWinChance(float winChance) const { return seedIntervals.GetRandomSeedForWinChance(winChance); }
    bool HasLevelSeedsAdjustment() const;

    float GetMinScore() const;
    std::array<float, 3> GetStarScores() const;
    float GetFirstStarScore() const { return GetStarScores()[0]; }
    float GetSecondStarScore() const { return GetStarScores()[1]; }
    float GetThirdStarScore() const { return GetStarScores()[2]; }
    int GetStarsForScore(int reachedScore) const;
    void SetThreeStarScoreMultiplier(float multiplier) { threeStarScoreMultiplier = std::max(multiplier, 1.0f); }
    void SetTargetPercentileName(const std::string& percentile);   // the third star is as hard as it is for these players

    // As stored. Some of it is only for the tools that make levels.
    std::string name;
    float threeStarScoreMultiplier = 1.5f;
    bool noIntermatchables = false;
    std::vector<TileData> tileData;
    SpecialDefinition specialDefinition;
    TilesDefinition tilesDefinition;
    float curveValue = 0.15f;   // the chance to win that the level aims at
    bool isHard = false;
    bool isMarkedHard = false;
    int minRetryCount = 0;
    float normalLevelDifficultyModifier = 0;
    float hardLevelDifficulty = 0.05f;
    float zeroBucketProbability = 0;
    SeedIntervals seedIntervals;
    float timeToClear = 0;   // seconds; without any the level isn't timed
    std::string targetPercentileName;
    std::vector<std::string> percentileNames;   // of players, and the third star's multiplier for each
    std::vector<float> percentileThreeStarScoreMultipliers;
    std::string hashString;
    std::string hashStringNoScore;
    LevelSeedsAdjustment levelSeedsAdjustment;
    std::vector<LevelDataTag> tags;

    // Its place in the game, and what it was last started for: levelContext == typeid(TileSetLevelContext).
    int absoluteLevelNumber = 0;   // over all cities, from 1
    WorldLevelIndex worldLevelIndex;
    std::type_index levelContext = typeid(void);

private:
    int CountTiles(TileType type) const;
    const DifficultyForLevel* GetTuning() const;
    void ApplyConfiguration();
};

template <>
inline constexpr bool areFlags<LevelData::FeatureFlags> = true;

}  // namespace Corvex::Zuzivaz
