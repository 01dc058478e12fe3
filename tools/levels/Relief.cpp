#include "Relief.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>

namespace Levels {
namespace {

// How a layer lies on the one below, row by row.
struct Style {
    bool isBetweenRows;   // its tiles lie half on one row and half on the next
    int inset;            // half tiles left free at both ends of a row
    int mostInRow;        // tiles, in the middle of the row
    int rowStep;          // 2: every other row stays free
    int shortestRow;      // below, in half tiles: small parts of a picture would be hidden
};
constexpr int any = Picture::MaxWidth;
constexpr Style again = {false, 0, any, 1, 2};
constexpr Style styles[] = {
    {true, 1, any, 1, 8},    // bricks
    {false, 1, any, 1, 8},   // rows that are a tile shorter
    {false, 2, any, 1, 6},   // a terrace
    {true, 3, any, 1, 8},
    {false, 0, 2, 1, 6},   // a ridge
    {true, 0, 2, 1, 6},
    {false, 2, any, 2, 10},   // stripes
    {true, 1, 4, 1, 8},
};

// What can be seen from above: the uppermost tile of each cell.
class Terrain {
public:
    explicit Terrain(const Picture& picture)
        : width(picture.GetWidth()), spareHeight(Picture::MaxHeight - picture.GetHeight()) {
        for (const Column& column : picture.columns) {
            for (int z = 0; z < column.height; ++z) {
                Put({{column.x, column.y, z}, column.isAccent && z + 1 == column.height});
            }
        }
    }

    void AddLayer(int z, const Style& style) {
        int row = 0;
        const int highest = static_cast<int>(liftOfLayer * z) - spareHeight;   // or it would leave the screen
        for (int y = std::max(highest, 0); y + 1 < Picture::MaxHeight; ++y) {
            bool hasRow = false;
            for (int x = 0, end = 0; x < Picture::MaxWidth; x = end + 1) {
                end = x;
                while (end < Picture::MaxWidth && IsFree(end, y, z, style)) ++end;
                if (end - x < style.shortestRow) continue;
                if (row % style.rowStep == 0) FillRow(x + style.inset, end - style.inset, y, z, style.mostInRow);
                hasRow = true;
            }
            row += hasRow;
        }
    }

    const std::vector<Place>& GetPlaces() const { return places; }

private:
    struct Cell {
        int height = 0;
        int row = 0;   // where its tile begins
        bool isAccent = false;
    };

    void Put(const Place& place) {
        const auto [x, y, z] = place.position;
        for (const int cellY : {y, y + 1}) {
            for (const int cellX : {x, x + 1}) cells[cellY][cellX] = {z + 1, y, place.isAccent};
        }
        places.push_back(place);
    }

    bool IsFree(int x, int y, int z, const Style& style) const {
        const Cell& upper = cells[y][x];
        const Cell& lower = cells[y + 1][x];
        const bool isFlat = upper.height == z && lower.height == z && !upper.isAccent && !lower.isAccent;
        return isFlat && (upper.row == lower.row) != style.isBetweenRows;
    }

    // Whatever half tile is left over lies outside, so that both sides of a picture stay alike.
    void FillRow(int begin, int end, int y, int z, int most) {
        int count = (end - begin) / 2;
        if (count > most) count = most - (count - most) % 2;
        const int spare = end - begin - 2 * count;
        const bool isOnLeft = begin + end < width;
        const int first = begin + (spare + isOnLeft) / 2;
        for (int i = 0; i < count; ++i) Put({{first + 2 * i, y, z}});
    }

    static constexpr double liftOfLayer = 0.21;   // half tiles that one lies above the other on the screen

    int width;
    int spareHeight;
    std::array<std::array<Cell, Picture::MaxWidth + 1>, Picture::MaxHeight + 1> cells;
    std::vector<Place> places;
};

// Tries all ways to pile up layers, and keeps the one that comes nearest to what is wanted.
class Search {
public:
    Search(int tileCount, int maxLayers, Random& random)
        : tileCount(tileCount), maxLayers(maxLayers), random(random) {}

    void Try(const Terrain& terrain, int z) {
        const int count = static_cast<int>(terrain.GetPlaces().size());
        const int distance = std::abs(count - tileCount) + random.Next(0, 6);   // so that levels of one size differ
        if (distance < bestDistance) {
            bestDistance = distance;
            best = terrain.GetPlaces();
        }
        if (z == maxLayers || count >= tileCount) return;
        if (z == 1) TryLayer(terrain, z, again);   // only once, since nobody can see what lies under it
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
