#pragma once

#include <array>
#include <memory>
#include <ranges>
#include <vector>

#include "game/board/model/TileModels.h"

namespace Corvex::Zuzivaz {

// A board's matchable tiles by the number that two of them must share, in the order in which they were added.
class FaceLookup {
public:
    using Tiles = std::vector<MatchableTileRef>;

    void AddTile(MatchableTileRef tile);
    void RemoveTile(const MatchableTileModel& tile);

    // The other tiles that match this one, read from the board as it is at that moment.
    auto MatchingTiles(const MatchableTileModel& tile) const {
        return GetTiles(tile) |
               std::views::filter([&tile](const auto& other) { return other.get() != &tile && !other->IsCleared(); });
    }
    auto PlayableMatchingTiles(const MatchableTileModel& tile) const {
        return GetTiles(tile) | std::views::filter([&tile](const auto& other) {
                   return other.get() != &tile && !other->IsCleared() && !other->IsBlocked();
               });
    }

    std::vector<Tiles> AllPlayableMatchingTilesWithMatches() const;   // none: the player can match nothing

private:
    static constexpr int numberCount = static_cast<int>(FaceType::Count);

    const Tiles& GetTiles(const MatchableTileModel& tile) const { return table[tile.GetLookupNumber()]; }
    bool Contains(const MatchableTileModel& tile) const;

    std::array<Tiles, numberCount> table;
};

}  // namespace Corvex::Zuzivaz
