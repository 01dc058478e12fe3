#pragma once

#include <vector>

#include "Relief.h"
#include "game/board/model/TileData.h"

namespace Levels {

using Corvex::Zuzivaz::TileData;

// What a level can have besides plain tiles. world.txt uses the same names.
enum class Kind {
    Special, Seasons, Teddy, Golden, Normal, Block, Trunk, Super, Time, Combo, Bunny, OpaqueNormal, Friendly,
    OpaqueSuper,
    // These aren't introduced to players:
    BigTeddy,
    TwoTrunks,   // each takes luggage of one colour
    Anchored,    // groups of tiles with the same face, which changes from game to game
    Scattered,   // special tiles whose places change from game to game
    Dogs,        // some tiles have dogs as their faces
    Adjusted,    // the level has its own seeds for an experiment
};
constexpr bool IsLearnt(Kind kind) { return kind < Kind::BigTeddy; }

// The tiles of a level. Put() replaces plain tiles by other kinds. It begins with conspicuous parts of the picture, such as
// an eye, and replaces a tile together with its mirror image.
class Layout {
public:
    Layout(const std::vector<Place>& places, Random& random);

    // Returns how many tiles were replaced, which may be less than `count`. If `isNew` is set, the tiles are placed where
    // players can see them.
    int Put(Kind kind, int count, bool isNew);
    int CountAccents() const { return static_cast<int>(accents.size()); }

    // Faces come in pairs. If their number is odd, this removes or adds a tile at an unobtrusive place.
    void MakeFacesEven();

    const std::vector<TileData>& GetTiles() const { return tiles; }

private:
    using Group = std::vector<TilePosition>;   // a tile, and its mirror image if there is one

    std::vector<Group> GetPlainGroups();
    TileData* Find(TilePosition position);
    bool PutLarge(int columns, int rows, bool isHigh, const TileData& large);

    std::vector<TileData> tiles;
    std::vector<TilePosition> accents;
    int width = 0;
    Random& random;
};

}  // namespace Levels
