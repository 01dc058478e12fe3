#pragma once

#include <optional>

#include "game/state/settings/WorldLevelIndex.h"

namespace Corvex::Zuzivaz {

// The tutorials whose levels are built or chosen with care.
enum class BoardTutorial {
    SpecialTiles, ComboSpecial, Intermatchables, Teddy, Gold, Block, Stone, SuperStone, OpaqueNormalEnvelope,
    OpaqueSuperEnvelope, Trunk, DogTile
};

// What the game's configuration says of boards. A field begins with what holds where the configuration is silent.
struct BoardConfiguration {
    struct PreLevelBombs {
        int pairsReplaced = 0;
        int pairsMatched = 0;
    };
    struct SuperBooster {
        bool isBomb = false;   // and active now
        int powerUpPairs = 0;
        int tilePairs = 0;
        float stormClearPercentage = 0;
        int stormPreserveMatches = 0;
    };
    struct DifficultyParams {
        float zeroBucketProb = 0;
        float normalLevelModifier = 0;
        int minimumSeedsPerBucket = 0;
    };

    int powerUpBombPairs = 0;
    int boostBombPairs = 2;
    int boostBombTiles = 4;
    int boostScoreTiles = 0;
    float boostScoreSeconds = 30;
    int boostBunnyTiles = 0;
    std::optional<PreLevelBombs> preLevelBombs;   // for players of such a segment
    std::optional<SuperBooster> superBooster;

    int minPlayableTilesAfterShuffle = 0;
    int maxPlayableTilesAfterShuffle = 0;
    int minTilesLeftOnBoard = 0;

    std::optional<DifficultyParams> difficultyParams;
    bool useBlacklist = false;
};

// All that boards and levels ask of the game around them. Tools and tests play without it: then there are no boosters,
// no storm and no watermarks.
class IBoardHost {
public:
    virtual ~IBoardHost() = default;

    static IBoardHost* Get() { return current; }
    static void Set(IBoardHost* host) { current = host; }

    virtual BoardConfiguration GetConfiguration() const = 0;
    virtual float GetShuffleWinChance(int absoluteLevelIndex, int shuffleCount) const { return 1; }

    virtual WorldLevelIndex GetHighestLevel() const { return {}; }   // that the player has unlocked
    virtual bool HasTutorial(BoardTutorial tutorial, WorldLevelIndex level) const { return false; }
    virtual WorldLevelIndex GetTutorialLevel(BoardTutorial tutorial) const { return {}; }

private:
    static inline IBoardHost* current = nullptr;
};

}  // namespace Corvex::Zuzivaz
