#pragma once

#include <array>
#include <typeinfo>
#include <vector>

#include "game/board/content/SeedIntervals.h"
#include "game/words/BoostTypes.h"

namespace Corvex::Zuzivaz {

// Describes why a level was started. Each subclass has its own way to choose the seed. LevelContext itself is for levels on
// the map of a city.
struct LevelContext {
    virtual ~LevelContext() = default;

    bool IsOfCity() const { return typeid(*this) == typeid(LevelContext); }

    Seed testSeed;   // only used if this is a TestLevelContext
    bool debugMenuStart = false;
    std::vector<BoostTypes> boosts;
    std::vector<BoostTypes> boostsForVideos;   // boosters that the player got for watching a video
    int fireflyCount = 0;   // how many tiles get a firefly, which the player can collect
};

struct TileSetLevelContext : LevelContext {
    int tileSetId = 0;
    Seed seed;
    float winChance = 0;
    bool isHard = false;
    bool isMarkedHard = false;
};

struct EOCLevelContext : LevelContext {
    int levelNumber = 0;   // starts at 1
    float difficultyFactor = 1;
    int tournamentId = 0;
};

struct TestLevelContext : LevelContext {};

// The result of a level, for the popups that follow.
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
