#pragma once

#include <array>
#include <memory>
#include <ranges>
#include <vector>

#include "game/board/model/TileModels.h"

namespace Corvex::Zuzivaz {

// The matchable tiles of a board, grouped by their lookup number. Two tiles match if they have the same number. Each group
// keeps the order in which its tiles were added.
class FaceLookup {
public:
    using Tiles = std::vector<MatchableTileRef>;

    void AddTile(MatchableTileRef tile);
    void RemoveTile(const MatchableTileModel& tile);

    // Return the other tiles that match `tile`, as lazy views. Copy them with ToList() before you change the board.
    auto MatchingTiles(const MatchableTileModel& tile) const {
        return GetTiles(tile) |
               std::views::filter([&tile](const auto& other) { return other.get() != &tile && !other->IsCleared(); });
    }
    auto PlayableMatchingTiles(const MatchableTileModel& tile) const {
        return GetTiles(tile) | std::views::filter([&tile](const auto& other) {
                   return other.get() != &tile && !other->IsCleared() && !other->IsBlocked();
               });
    }

    std::vector<Tiles> AllPlayableMatchingTilesWithMatches() const;   // empty if no match is possible

private:
    static constexpr int numberCount = static_cast<int>(FaceType::Count);

    const Tiles& GetTiles(const MatchableTileModel& tile) const { return table[tile.GetLookupNumber()]; }
    bool Contains(const MatchableTileModel& tile) const;

    std::array<Tiles, numberCount> table;
};

}  // namespace Corvex::Zuzivaz
