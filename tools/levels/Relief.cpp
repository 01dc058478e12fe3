#include "Relief.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>

namespace Levels {
namespace {

// How the tiles of a layer are placed on the layer below.
struct Style {
    bool isBetweenRows;   // tiles cover two rows of the layer below
    int inset;            // half tiles that stay free at both ends of a row
    int maxInRow;         // maximum number of tiles in a row. They are in the middle of the row.
    int rowStep;          // 2 leaves every other row free
    int minRowLength;     // in half tiles. Shorter rows stay free, so that small parts of the picture remain visible.
};
constexpr int any = Picture::MaxWidth;
constexpr Style sameAsBelow = {false, 0, any, 1, 2};
constexpr Style styles[] = {
    {true, 1, any, 1, 8},    // bricks
    {false, 1, any, 1, 8},   // rows are one tile shorter than in the layer below
    {false, 2, any, 1, 6},   // a terrace
    {true, 3, any, 1, 8},
    {false, 0, 2, 1, 6},   // a ridge
    {true, 0, 2, 1, 6},
    {false, 2, any, 2, 10},   // stripes
    {true, 1, 4, 1, 8},
};

// The uppermost tile in each cell, as seen from above.
class Terrain {
public:
    // Begins with the stacks of tiles that the picture has drawn.
    explicit Terrain(const Picture& picture)
        : width(picture.GetWidth()), spareHeight(Picture::MaxHeight - picture.GetHeight()) {
        for (const Column& column : picture.columns) {
            for (int z = 0; z < column.height; ++z) {
                Put({{column.x, column.y, z}, column.isAccent && z + 1 == column.height});
            }
        }
    }

    // Puts a layer of tiles on all places where tiles of the layer below are free. Each free stretch of a row gets its own tiles.
    void AddLayer(int z, const Style& style) {
        int row = 0;
        // Higher layers are drawn further up, and must not leave the screen.
        const int highest = static_cast<int>(liftOfLayer * z) - spareHeight;
        for (int y = std::max(highest, 0); y + 1 < Picture::MaxHeight; ++y) {
            bool hasRow = false;
            for (int x = 0, end = 0; x < Picture::MaxWidth; x = end + 1) {
                end = x;
                while (end < Picture::MaxWidth && IsFree(end, y, z, style)) ++end;
                if (end - x < style.minRowLength) continue;
                if (row % style.rowStep == 0) FillRow(x + style.inset, end - style.inset, y, z, style.maxInRow);
                hasRow = true;
            }
            row += hasRow;
        }
    }

    const std::vector<Place>& GetPlaces() const { return places; }

private:
    struct Cell {
        int height = 0;
        int row = 0;   // the first row of the tile in this cell
        bool isAccent = false;
    };

    // Adds a tile, which covers two by two cells.
    void Put(const Place& place) {
        const auto [x, y, z] = place.position;
        for (const int cellY : {y, y + 1}) {
            for (const int cellX : {x, x + 1}) cells[cellY][cellX] = {z + 1, y, place.isAccent};
        }
        places.push_back(place);
    }

    // Returns true if the style allows a tile here: this cell and the cell below it have the same height, and belong to one or two
    // rows of tiles, as the style wants.
    bool IsFree(int x, int y, int z, const Style& style) const {
        const Cell& upper = cells[y][x];
        const Cell& lower = cells[y + 1][x];
        const bool isFlat = upper.height == z && lower.height == z && !upper.isAccent && !lower.isAccent;
        return isFlat && (upper.row == lower.row) != style.isBetweenRows;
    }

    // Puts tiles into the middle of a stretch of free cells. If half a tile stays free, it is on the outer side, so that the
    // picture remains symmetric.
    void FillRow(int begin, int end, int y, int z, int maxCount) {
        int count = (end - begin) / 2;
        const int surplus = count - maxCount;
        if (surplus > 0) count = maxCount - surplus % 2;   // leaves the same number of tiles free on both sides
        const int spare = end - begin - 2 * count;
        const bool isOnLeft = begin + end < width;
        const int first = begin + (spare + isOnLeft) / 2;
        for (int i = 0; i < count; ++i) Put({{first + 2 * i, y, z}});
    }

    static constexpr double liftOfLayer = 0.21;   // half tiles by which a layer is drawn higher than the one below

    int width;
    int spareHeight;
    std::array<std::array<Cell, Picture::MaxWidth + 1>, Picture::MaxHeight + 1> cells;
    std::vector<Place> places;
};

// Tries all combinations of layers, and keeps the combination whose number of tiles is closest to `tileCount`.
class Search {
public:
    Search(int tileCount, int maxLayers, Random& random)
        : tileCount(tileCount), maxLayers(maxLayers), random(random) {}

    // Compares the terrain with the best one so far, and then tries all styles for the next layer, `z`.
    void Try(const Terrain& terrain, int z) {
        const int count = static_cast<int>(terrain.GetPlaces().size());
        // The random part makes levels of the same size different.
        const int distance = std::abs(count - tileCount) + random.Next(0, 6);
        if (distance < bestDistance) {
            bestDistance = distance;
            best = terrain.GetPlaces();
        }
        if (z == maxLayers || count >= tileCount) return;
        if (z == 1) TryLayer(terrain, z, sameAsBelow);   // more than one such layer would only hide tiles
        for (const Style& style : styles) TryLayer(terrain, z, style);
    }

    std::vector<Place> best;

private:
    void TryLayer(Terrain terrain, int z, const Style& style) {
        const std::size_t before = terrain.GetPlaces().size();
        terrain.AddLayer(z, style);
        if (terrain.GetPlaces().size() > before) Try(terrain, z + 1);
    }

    int tileCount;
    int maxLayers;
    Random& random;
    int bestDistance = std::numeric_limits<int>::max();
};

}  // namespace

std::vector<Place> Raise(const Picture& picture, int tileCount, int maxLayers, Random& random) {
    Search search(tileCount, maxLayers, random);
    search.Try(Terrain(picture), 1);
    return search.best;
}

}  // namespace Levels
