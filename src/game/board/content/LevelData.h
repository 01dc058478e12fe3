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

// How likely the player should be to win the level, and the reason for it.
struct TargetWinChance {
    float winChance = 0;
    bool isZeroBucketDrawn = false;   // true if a random draw selected a board that was never won in tests
    std::string source;
};

struct LevelSeed {
    Seed seed;
    std::string zeroBucketDraws;   // results of the two draws that SeedChoice::zeroBucketDrawn describes, for example "0,1"
    float targetWinChance = 0;
    std::string source;
};

// A level: its layout and tiles, how difficult it should be, and seeds whose difficulty was measured.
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

    // The configuration can override the fields isHard and isMarkedHard. These functions return the values that apply.
    bool IsHard() const;
    bool IsMarkedHard() const;
    bool IsLevelNeverCompletedBefore() const;
    // Whether the player can make progress with this daily challenge. `starCount` is how many stars they already
    // have in this level.
    bool HasGoal(int starCount, ChallengeType goal) const;

    // Choose a seed or a chance to win. A hard level gets easier after some retries, or if the player has already won it.
    LevelSeed GetSeedForLevel(bool retryThresholdReached, bool alreadyWon, bool useZeroBucketProbability,
                              bool earlierZeroBucketDraw);
    TargetWinChance DrawTargetWinChance(bool retryThresholdReached, bool alreadyWon, bool useZeroBucketProbability);
    Seed GetSeedForWinChance(float winChance) const { return seedIntervals.GetRandomSeedForWinChance(winChance); }
    bool HasLevelSeedsAdjustment() const;

    float GetMinScore() const;
    std::array<float, 3> GetStarScores() const;
    float GetFirstStarScore() const { return GetStarScores()[0]; }
    float GetSecondStarScore() const { return GetStarScores()[1]; }
    float GetThirdStarScore() const { return GetStarScores()[2]; }
    int GetStarsForScore(int reachedScore) const;
    void SetThreeStarScoreMultiplier(float multiplier) { threeStarScoreMultiplier = std::max(multiplier, 1.0f); }
    // Sets threeStarScoreMultiplier to the value for this percentile, if percentileNames contains it.
    void SetTargetPercentileName(const std::string& percentile);

    // --- Stored in the level's file. Some of these fields are only used by tools.
    std::string name;
    float threeStarScoreMultiplier = 1.5f;
    bool noIntermatchables = false;
    std::vector<TileData> tileData;
    SpecialDefinition specialDefinition;
    TilesDefinition tilesDefinition;
    float curveValue = 0.15f;   // how likely players should be to win the level, from 0 to 1
    bool isHard = false;
    bool isMarkedHard = false;
    int minRetryCount = 0;
    float normalLevelDifficultyModifier = 0;
    float hardLevelDifficulty = 0.05f;
    float zeroBucketProbability = 0;
    SeedIntervals seedIntervals;
    float timeToClear = 0;   // in seconds; 0 if there is no time limit
    std::string targetPercentileName;
    // Percentiles of players, and the value of threeStarScoreMultiplier for each percentile.
    std::vector<std::string> percentileNames;
    std::vector<float> percentileThreeStarScoreMultipliers;
    std::string hashString;
    std::string hashStringNoScore;
    LevelSeedsAdjustment levelSeedsAdjustment;
    std::vector<LevelDataTag> tags;

    // --- Set by the game. levelContext is the type of the LevelContext that the level was last started with.
    int absoluteLevelNumber = 0;   // counted over all cities, starting at 1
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
