#include "game/board/model/TileBounds.h"

#include <cmath>

#include <fmt/format.h>

#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

float TilePosition::Distance(const TilePosition& other) const {
    return std::hypot(static_cast<float>(x - other.x), static_cast<float>(y - other.y), static_cast<float>(z - other.z));
}

std::string TilePosition::ToString() const { return fmt::format("TilePosition: X:{} Y:{} Z:{}", x, y, z); }

std::string TileSize::ToString() const {
    return fmt::format("TileSize: Width:{} Height:{} Depth:{}", width, height, depth);
}

TileBounds::TileBounds(int x, int y, int z, int width, int height, int depth)
    : position{x, y, z}, size{width, height, depth} {
    Assertions::Assert::IsTrue(width > 0, "width > 0");
    Assertions::Assert::IsTrue(height > 0, "height > 0");
}

bool TileBounds::Intersects(const TileBounds& other) const {
    return position.z == other.position.z && SharesColumns(other) && SharesRows(other);
}

// Returns the side of this tile on which `neighbour` lies. Tiles on the same layer are neighbours if they touch, and tiles on
// different layers if one lies above the other.
NeighbourFlags TileBounds::FindSideOf(const TileBounds& neighbour) const {
    const TilePosition& other = neighbour.position;
    const bool sharesColumns = SharesColumns(neighbour);
    const bool sharesRows = SharesRows(neighbour);
    if (other.z != position.z) {
        if (!sharesColumns || !sharesRows) return NeighbourFlags::None;
        return other.z > position.z ? NeighbourFlags::UpperLayer : NeighbourFlags::LowerLayer;
    }
    if (sharesRows && neighbour.GetRightX() == position.x) return NeighbourFlags::Left;
    if (sharesRows && other.x == GetRightX()) return NeighbourFlags::Right;
    if (sharesColumns && neighbour.GetBottomY() == position.y) return NeighbourFlags::Top;
    if (sharesColumns && other.y == GetBottomY()) return NeighbourFlags::Bottom;
    return NeighbourFlags::None;
}

std::string TileBounds::ToString() const {
    return fmt::format("TileBounds: [{}] [{}]", position.ToString(), size.ToString());
}

}  // namespace Corvex::Zuzivaz
