#pragma once

#include <vector>

#include "Relief.h"
#include "game/board/model/TileData.h"

namespace Levels {

using Corvex::Zuzivaz::TileData;

// What a level can have besides plain faces, by the words of level files.
enum class Kind {
    Special, Seasons, Teddy, Golden, Normal, Block, Trunk, Super, Time, Combo, Bunny, OpaqueNormal, Friendly,
    OpaqueSuper,
    // Nobody has to learn these:
    BigTeddy,
    TwoTrunks,   // each for luggage of its colour
    Anchored,    // groups with one face, another one in each game
    Scattered,   // specials in another place in each game
    Dogs,        // among the faces that are dealt
    Adjusted,    // seeds of its own for an experiment
};
constexpr bool IsLearnt(Kind kind) { return kind < Kind::BigTeddy; }

// The tiles of a level while some of them become something else: accents first, and both sides of a picture alike.
class Layout {
public:
    Layout(const std::vector<Place>& places, Random& random);

    // Returns how many there are now, which may be fewer. What is new to the player lies where it can be seen.
    int Put(Kind kind, int count, bool isNew);
    int CountAccents() const { return static_cast<int>(accents.size()); }

    // Faces come in pairs: an odd one goes, or gets company, where it is hardly seen.
    void MakeFacesEven();

    const std::vector<TileData>& GetTiles() const { return tiles; }

private:
    using Group = std::vector<TilePosition>;   // a tile, and its mirror image if it has one

    std::vector<Group> GetPlainGroups();
    TileData* Find(TilePosition position);
    bool PutLarge(int columns, int rows, bool isHigh, const TileData& large);

    std::vector<TileData> tiles;
    std::vector<TilePosition> accents;
    int width = 0;
    Random& random;
};

}  // namespace Levels
