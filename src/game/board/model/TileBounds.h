#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>

#include "game/board/model/Flags.h"

namespace Corvex::Zuzivaz {

// The sides of a tile. Top and Bottom are directions on the screen. Tiles on the UpperLayer lie on this tile.
enum class NeighbourFlags : std::int32_t {
    None = 0, Left = 1, Right = 2, UpperLayer = 4, LowerLayer = 8, Top = 16, Bottom = 32, All = -1
};

template <>
inline constexpr bool areFlags<NeighbourFlags> = true;

// A position on the grid of half tiles. An ordinary tile is two columns wide and two rows high, so its neighbours can be
// shifted by half a tile. x goes to the right and y goes down. z counts the layers, starting with 0 on the ground.
struct TilePosition {
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t z = 0;

    float Distance(const TilePosition& other) const;   // a layer counts as much as half a tile
    std::string ToString() const;

    bool operator==(const TilePosition&) const = default;
};

struct TileSize {
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::int32_t depth = 0;

    std::string ToString() const;

    // Comparisons ignore the depth. The result of a subtraction has a depth of 0.
    bool operator==(const TileSize& other) const { return width == other.width && height == other.height; }
    TileSize operator+(const TileSize& b) const { return {width + b.width, height + b.height, depth + b.depth}; }
    TileSize operator-(const TileSize& b) const { return {width - b.width, height - b.height, 0}; }
};

// The position and size of a tile.
struct TileBounds {
    TilePosition position;
    TileSize size;

    TileBounds() = default;
    TileBounds(int x, int y, int z, int width, int height, int depth);
    TileBounds(TilePosition position, int width, int height, int depth)
        : TileBounds(position.x, position.y, position.z, width, height, depth) {}
    TileBounds(TilePosition position, TileSize size) : TileBounds(position, size.width, size.height, size.depth) {}

    // The first column, row and layer beyond the tile.
    std::int32_t GetRightX() const { return position.x + size.width; }
    std::int32_t GetBottomY() const { return position.y + size.height; }
    std::int32_t GetTopZ() const { return position.z + size.depth; }

    bool Intersects(const TileBounds& other) const;   // false if the layers are different

    // Returns the side of these bounds on which `neighbour` lies, or None if it isn't a neighbour. Neighbours on the same
    // layer touch these bounds. Neighbours on other layers overlap them, no matter how far above or below they are.
    NeighbourFlags FindSideOf(const TileBounds& neighbour) const;

    std::string ToString() const;

    bool operator==(const TileBounds&) const = default;

private:
    bool SharesColumns(const TileBounds& other) const {
        return position.x < other.GetRightX() && other.position.x < GetRightX();
    }
    bool SharesRows(const TileBounds& other) const {
        return position.y < other.GetBottomY() && other.position.y < GetBottomY();
    }
};

}  // namespace Corvex::Zuzivaz

template <>
struct std::hash<Corvex::Zuzivaz::TilePosition> {
    std::size_t operator()(const Corvex::Zuzivaz::TilePosition& position) const {
        return static_cast<std::size_t>((position.z * 397 ^ position.y) * 397 ^ position.x);
    }
};
