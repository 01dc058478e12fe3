#pragma once

#include <string>
#include <vector>

#include "game/board/model/TileModel.h"

namespace Corvex::Zuzivaz {

class LevelData;

// Two faces that match.
struct TileTypeTuple {
    FaceType item1 = FaceType::Random;
    FaceType item2 = FaceType::Random;

    bool operator==(const TileTypeTuple&) const = default;
};

// How many tiles of each suit a level deals. A new one is the classic set of 144.
struct TilesDefinition {
    bool useNewTileDistributions = false;   // then dogs that the layout fixes must be as many as `dogs`
    int dots = 36;
    bool forceDotsQuartets = false;   // four tiles of a face before the next face comes, instead of two
    int bamboo = 36;
    bool forceBambooQuartets = false;
    int characters = 36;
    bool forceCharactersQuartets = false;
    int winds = 16;
    bool forceWindsQuartets = false;
    int dragons = 12;
    bool forceDragonsQuartets = false;
    int flowers = 4;
    int seasons = 4;
    int dogs = 0;

    int GetTotalFaces() const { return dots + bamboo + characters + winds + dragons + flowers + seasons + dogs; }

    // The pairs to deal. Their order is part of every board: a seed picks them by their place.
    std::vector<TileTypeTuple> GetTilePairs(const TileList& availableTiles, const LevelData& levelData) const;

    // One line for each suit of which the layout fixes more faces than there are; nothing when all is well.
    std::string CheckErrors(const std::vector<TileData>& tiles) const;
};

// How many face tiles become special ones when the board is built.
struct SpecialDefinition {
    int randomSpecials = 0;
    int bombSpecials = 0;
    int hintSpecials = 0;
    int timeSpecials = 0;
    int comboSpecials = 0;

    int GetSpecialsCount() const { return randomSpecials + bombSpecials + hintSpecials + timeSpecials + comboSpecials; }
};

// What must leave the board to win. Above 0 seconds the level is timed.
struct GoalDefinition {
    int faceTilesToClear = 0;
    int goldenTilesToClear = 0;
    int trunksToPack = 0;
    int teddyTilesToClear = 0;
    float timedSecondsToClear = 0;
};

}  // namespace Corvex::Zuzivaz
