#pragma once

#include <string>
#include <vector>

#include "game/board/model/TileModel.h"

namespace Corvex::Zuzivaz {

class LevelData;

// A pair of faces that match.
struct TileTypeTuple {
    FaceType item1 = FaceType::Random;
    FaceType item2 = FaceType::Random;

    bool operator==(const TileTypeTuple&) const = default;
};

// The number of tiles that a level has of each suit. The default is the classic set of 144 tiles.
struct TilesDefinition {
    bool useNewTileDistributions = false;   // requires a layout without dogs, or with exactly `dogs` of them
    int dots = 36;
    bool forceDotsQuartets = false;   // adds four tiles of each face instead of two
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

    // Returns the pairs of faces for the board. Don't change their order, because seeds refer to pairs by their index.
    std::vector<TileTypeTuple> GetTilePairs(const TileList& availableTiles, const LevelData& levelData) const;

    // Returns an error message for each suit that has more tiles with fixed faces than the numbers above allow. Empty if there
    // are no errors.
    std::string CheckErrors(const std::vector<TileData>& tiles) const;
};

// How many face tiles are replaced by special tiles when the board is built.
struct SpecialDefinition {
    int randomSpecials = 0;
    int bombSpecials = 0;
    int hintSpecials = 0;
    int timeSpecials = 0;
    int comboSpecials = 0;

    int GetSpecialsCount() const { return randomSpecials + bombSpecials + hintSpecials + timeSpecials + comboSpecials; }
};

// What the player has to remove to win. The level has a time limit if timedSecondsToClear is greater than 0.
struct GoalDefinition {
    int faceTilesToClear = 0;
    int goldenTilesToClear = 0;
    int trunksToPack = 0;
    int teddyTilesToClear = 0;
    float timedSecondsToClear = 0;
};

}  // namespace Corvex::Zuzivaz
