#include "game/board/model/GameModel.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "engine/platform/Platform.h"
#include "game/board/model/ToList.h"
#include "game/board/sampling/Sampler.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using Sampling::Sampler;
using enum NeighbourFlags;

// Puts a tile on the board. UpdateTileNeighbours() must be called later: only then does the tile block others.
void GameModel::AddTile(TileRef tile) {
    const TilePosition position = tile->GetBounds().position;
    Assert::IsTrue(IsValidTilePosition(position));
    // To measure how difficult a board is, tools play it many times ("sampling"). The checks would make this too slow.
    if (!Sampler::IsSampling()) {
        Assert::IsFalse(HasTile(position));
        Assert::IsTrue(std::ranges::find(availableTiles, tile) == availableTiles.end());
    }
    // `faceLookup` finds the tiles that match each other.
    if (tile->Is<MatchableTileModel>()) faceLookup.AddTile(std::static_pointer_cast<MatchableTileModel>(tile));
    tilesByPosition[position] = tile;
    availableTiles.push_back(std::move(tile));
}

// Updates the board after `tile` has got new bounds.
void GameModel::MoveTile(const TileBounds& oldBounds, const TileRef& tile) {
    const TilePosition position = tile->GetBounds().position;
    Assert::IsTrue(IsValidTilePosition(position));
    if (!Sampler::IsSampling()) {   // while tools play thousands of games, the board skips such checks
        Assert::IsTrue(HasTile(oldBounds.position));
        Assert::IsFalse(HasTile(position));
    }
    tilesByPosition.erase(oldBounds.position);
    tilesByPosition[position] = tile;
}

// Takes a tile off the board. Neither counts it for a goal nor tells its neighbours: ClearTile() does both.
void GameModel::RemoveTile(TileRef tile) {
    const TilePosition position = tile->GetBounds().position;
    const auto found = std::ranges::find(availableTiles, tile);
    Assert::IsTrue(found != availableTiles.end());
    if (found != availableTiles.end()) {
        availableTiles.erase(found);
        tilesByPosition.erase(position);
    }
    if (const auto* matchable = tile->As<MatchableTileModel>()) faceLookup.RemoveTile(*matchable);
}

void GameModel::RemoveTile(const TileData& tileData) {
    const auto found =
        std::ranges::find(availableTiles, tileData.bounds, [](const auto& tile) { return tile->GetBounds(); });
    Assert::IsTrue(found != availableTiles.end());
    if (found != availableTiles.end()) RemoveTile(*found);
}

// Finds the neighbours of all tiles again, for example after tiles were added.
void GameModel::UpdateTileNeighbours() {
    for (const auto& tile : availableTiles) {
        tile->ResetNeighbours();
        for (const auto& neighbour : availableTiles) {
            const NeighbourFlags side = tile->GetBounds().FindSideOf(neighbour->GetBounds());
            if (side != None) tile->AddNeighbour(side, *neighbour);
        }
    }
}

TileList GameModel::NeighbouringTiles(const TileBounds& tileBounds, NeighbourFlags sides) const {
    TileList neighbours;
    std::ranges::copy_if(availableTiles, std::back_inserter(neighbours),
                         [&](const auto& tile) { return (tileBounds.FindSideOf(tile->GetBounds()) & sides) != None; });
    return neighbours;
}

TileList GameModel::TilesIntersectingWithTileBounds(const TileBounds& tileBounds) const {
    return ToList(SelectTiles<TileModel>(
        availableTiles, [&](const TileModel& tile) { return TileBoundsIntersectWithTile(tileBounds, &tile); }));
}

bool GameModel::TileBoundsIntersectWithTile(const TileBounds& tileBounds, const TileModel* tile) {
    return tile && !tile->IsCleared() && tile->GetBounds().Intersects(tileBounds);
}

// Returns true if any tile overlaps the given bounds. Ignores the tiles in `except`, and free tiles if `onlyBlocked` is true.
bool GameModel::OverlapsAnyTile(const TileBounds& tileBounds, bool onlyBlocked, const TileList& except) const {
    return std::ranges::any_of(availableTiles, [&](const TileRef& tile) {
        const bool counts = tile->IsBlocked() || !onlyBlocked;
        return counts && TileBoundsIntersectWithTile(tileBounds, tile.get()) && std::ranges::find(except, tile) == except.end();
    });
}

bool GameModel::IsValidTilePosition(TilePosition position) const {
    const auto isInside = [](int value, int size) { return 0 <= value && value < size; };
    return isInside(position.x, width) && isInside(position.y, height) && isInside(position.z, depth);
}

const TileRef& GameModel::operator[](TilePosition tilePosition) const {
    Assert::IsTrue(IsValidTilePosition(tilePosition));
    return tilesByPosition.at(tilePosition);
}

// Returns true if other tiles hide the whole tile. Positions are in half tiles, so this checks each quarter of the tile.
bool GameModel::IsTileCompletelyCovered(TilePosition tilePosition) const {
    const TileBounds& bounds = (*this)[tilePosition]->GetBounds();
    const auto isQuarterCovered = [&](int x, int y) {
        for (int z = bounds.GetTopZ(); z < depth; ++z) {
            if (TileBoundsIntersectWithAnyTile({x, y, z, 1, 1, 1})) return true;
        }
        return false;
    };
    for (int x = bounds.position.x; x < bounds.GetRightX(); ++x) {
        for (int y = bounds.position.y; y < bounds.GetBottomY(); ++y) {
            if (!isQuarterCovered(x, y)) return false;
        }
    }
    return true;
}

bool GameModel::HasTrunkFor(const LuggageTileModel& luggage) const {
    return std::ranges::any_of(GetUncoveredTrunks(), [&](const auto& trunk) { return trunk->Accepts(luggage); });
}

bool GameModel::HasLuggageFor(const TrunkTileModel& trunk) const {
    return std::ranges::any_of(GetTiles<LuggageTileModel>(), [&](const auto& tile) { return trunk.Accepts(*tile); });
}

// With a dart, the player can remove a tile that has neighbours on both sides. Returns all tiles that a dart can hit.
TileList GameModel::GetDartableTiles() const {
    const auto isDartable = [this](const TileModel& tile) {
        if (tile.IsCovered() || tile.IsInEnvelope()) return false;   // the dart would hit another tile, or the envelope
        if (tile.hasLostPartner) return false;   // a dart has removed its partner, so it leaves by itself when its sides are free
        if (const auto* luggage = tile.As<LuggageTileModel>()) return HasTrunkFor(*luggage);   // it has to go into a trunk
        return tile.Is<MatchableTileModel>() || tile.Is<TeddyTileModel>();
    };
    return ToList(SelectTiles<TileModel>(availableTiles, isDartable));
}

int GameModel::GetUserPlayableTileCount() const {
    return static_cast<int>(std::ranges::count_if(availableTiles, [](const auto& tile) {
        return tile->template Is<MatchableTileModel>() || tile->template Is<SpecialTileModel>();
    }));
}

bool GameModel::HasStormAffectedTiles() const {
    return std::ranges::any_of(availableTiles, &TileModel::stormAffected, &TileRef::operator*);
}

int GameModel::GetTotalGoalsToClear() const {
    return goals.faceTilesToClear + goals.goldenTilesToClear + goals.trunksToPack + goals.teddyTilesToClear;
}

int GameModel::GetToClearGoalsLeft() const {
    return matchGoalTilesLeft + teddyGoalTilesLeft + goldGoalTilesLeft + trunksLeft;
}

float GameModel::GetBoardClearancePercentage() const {
    return (1 - static_cast<float>(GetToClearGoalsLeft()) / static_cast<float>(GetTotalGoalsToClear())) * 100;
}

void GameModel::SetGameScore(int score) {
    if (Engine::Platform::IsDevelopmentBuild()) gameScore = score;
}

}  // namespace Corvex::Zuzivaz
