#include "game/board/model/FaceLookup.h"

#include <algorithm>
#include <utility>

#include "game/board/sampling/Sampler.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using Sampling::Sampler;

void FaceLookup::AddTile(MatchableTileRef tile) {
    // Contains() is too slow while tools play thousands of games (sampling).
    if (!Sampler::IsSampling()) Assert::IsFalse(Contains(*tile), "!allTilesInTable.Contains(tile)");
    Tiles& tiles = table[tile->GetLookupNumber()];
    tiles.push_back(std::move(tile));
}

void FaceLookup::RemoveTile(const MatchableTileModel& tile) {
    Tiles& tiles = table[tile.GetLookupNumber()];
    const auto found = std::ranges::find(tiles, &tile, &MatchableTileRef::get);
    // While tools play thousands of games (sampling), the board skips such checks.
    if (!Sampler::IsSampling()) Assert::IsTrue(found != tiles.end(), "allTilesInTable.Contains(tile)");
    if (found != tiles.end()) tiles.erase(found);
}

// Returns all possible matches: a group of free tiles for each face of which at least two are free.
std::vector<FaceLookup::Tiles> FaceLookup::AllPlayableMatchingTilesWithMatches() const {
    std::vector<Tiles> groups;
    for (const Tiles& tiles : table) {
        Tiles playable;
        std::ranges::copy_if(tiles, std::back_inserter(playable),
                             [](const auto& tile) { return !tile->IsBlocked() && !tile->IsCleared(); });
        if (playable.size() > 1) groups.push_back(std::move(playable));
    }
    return groups;
}

bool FaceLookup::Contains(const MatchableTileModel& tile) const {
    return std::ranges::any_of(table | std::views::join, [&](const auto& other) { return other.get() == &tile; });
}

}  // namespace Corvex::Zuzivaz
