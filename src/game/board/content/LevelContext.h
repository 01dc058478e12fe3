#pragma once

#include <array>
#include <vector>

#include "game/board/content/SeedIntervals.h"
#include "game/words/BoostTypes.h"

namespace Corvex::Zuzivaz {

// What a level is started for. Whoever starts it makes one of these kinds, and the kind decides how the seed is chosen.
// This one is a level of the city map.
struct LevelContext {
    virtual ~LevelContext() = default;

    Seed testSeed;   // played when a test starts the level, or the board's own scene
    bool debugMenuStart = false;
    std::vector<BoostTypes> boosts;
    std::vector<BoostTypes> boostsFromStock;   // those among them that the player had to give, …
    std::vector<BoostTypes> boostsForVideos;   // … and for which he has watched one: the others cost him nothing
    int waterMarkCount = 0;
};

struct TileSetLevelContext : LevelContext {
    int tileSetId = 0;
    Seed seed;
    float winChance = 0;
    bool isHard = false;
    bool isMarkedHard = false;
};

struct EOCLevelContext : LevelContext {
    int levelNumber = 0;         // from 1
    float difficultyFactor = 1;
    int tournamentId = 0;
};

struct TestLevelContext : LevelContext {};

// How a level ended, for the popups that follow.
struct LevelResultData {
    bool tileSetEventMode = false;
    int score = 0;
    std::array<float, 3> starScores = {};
    int starCount = 0;
    bool isNewStar = false;
    int oldBlueStarCount = 0;
    int newBlueStarCount = 0;
};

}  // namespace Corvex::Zuzivaz
