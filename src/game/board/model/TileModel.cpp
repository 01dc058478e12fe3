#include "game/board/model/TileModel.h"

#include <algorithm>
#include <utility>

#include "game/board/model/TileModels.h"
#include "game/board/sampling/Sampler.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {
namespace {

using Assertions::Assert;
using enum NeighbourFlags;

// The sides in the order in which Clear() visits them, each with its opposite side.
constexpr std::pair<NeighbourFlags, NeighbourFlags> oppositeSides[] = {
    {Left, Right}, {Right, Left}, {LowerLayer, UpperLayer}, {UpperLayer, LowerLayer}, {Top, Bottom}, {Bottom, Top},
};

}  // namespace

TileRef TileModel::Create(const TileData& tileData) {
    switch (tileData.type) {
        case TileType::Face: return std::make_shared<FaceTileModel>(tileData);
        case TileType::Golden: return std::make_shared<GoldenTileModel>(tileData);
        case TileType::Teddy: return std::make_shared<TeddyTileModel>(tileData);
        case TileType::Special: return SpecialTileModel::Create(tileData);
        case TileType::Block: return std::make_shared<BlockTileModel>(tileData);
        case TileType::Luggage: return std::make_shared<LuggageTileModel>(tileData);
        case TileType::Trunk: return std::make_shared<TrunkTileModel>(tileData);
    }
    return nullptr;
}

TileModel::TileModel(const TileData& tileData)
    : baseBounds(tileData.bounds),
      bounds(tileData.bounds),
      type(tileData.type),
      anchorIndex(tileData.softAnchorIndex),
      stoneType(tileData.stoneType) {
    UpdateStatus();
}

TileData TileModel::GetTileData() const { return {baseBounds, type, stoneType}; }

std::string TileModel::ToString() const { return "TileModel " + bounds.ToString(); }

void TileModel::SetBounds(const TileBounds& newBounds) { baseBounds = bounds = newBounds; }

bool TileModel::IsExactOnTopOf(const TileModel& anotherTile) const {
    const TilePosition& below = anotherTile.bounds.position;
    return bounds.position == TilePosition{below.x, below.y, below.z + 1};
}

// Returns all sides on which this tile has neighbours. Tiles that lie on it or below it count as well.
NeighbourFlags TileModel::GetNeighbourFlags() const {
    NeighbourFlags sidesWithNeighbours = None;
    for (const NeighbourFlags side : {Left, Right, Top, Bottom, UpperLayer, LowerLayer}) {
        if (!GetNeighbours(side).empty()) sidesWithNeighbours |= side;
    }
    return sidesWithNeighbours;
}

// Returns the tiles that can keep the player from taking this one: those that lie on it, and those at its sides. An envelope around
// the tile (`stoneType`) decides which sides count.
TileModel::Neighbours TileModel::GetNeighborsBlockingThisTile() const {
    Neighbours blocking = GetNeighbours(UpperLayer);
    const auto add = [&](NeighbourFlags side) {
        blocking.insert(blocking.end(), GetNeighbours(side).begin(), GetNeighbours(side).end());
    };
    const bool needsFreeSides = stoneType != StoneType::Friendly;   // the player can take a tile out of a friendly envelope
    if (needsFreeSides) {
        add(Left);
        add(Right);
    }
    const bool needsFourFreeSides = TileData::IsSuperEnvelopeStoneType(stoneType);
    if (needsFourFreeSides) {
        add(Top);
        add(Bottom);
    }
    return blocking;
}

void TileModel::ResetNeighbours() {
    for (Neighbours& list : neighbours) list.clear();
    UpdateStatus();
}

void TileModel::AddNeighbour(NeighbourFlags side, TileModel& tile) {
    Neighbours& neighboursOnSide = neighbours[GetIndex(side)];   // as handles, which can be compared with pointers
    if (!Sampling::Sampler::IsSampling()) {   // this search is too slow while tools play thousands of games
        const bool isNew = std::ranges::find(neighboursOnSide, &tile) == neighboursOnSide.end();
        Assert::IsTrue(isNew, "!Neighbors[type].Contains(model)");
    }
    neighboursOnSide.push_back(tile);
    UpdateStatus();
}

// Called when a neighbour of this tile leaves the board. Returns true if the neighbour may have blocked the tile, so that it may be
// free now. The game then shows it anew.
bool TileModel::RemoveNeighbour(NeighbourFlags side, TileModel& tile) {
    Neighbours& neighboursOnSide = neighbours[GetIndex(side)];
    const auto found = std::ranges::find(neighboursOnSide, &tile);
    const bool isNeighbour = found != neighboursOnSide.end();
    // To measure how difficult a board is, tools play it many times ("sampling"). Then, such checks are left out to save time.
    if (!Sampling::Sampler::IsSampling()) Assert::IsTrue(isNeighbour, "Neighbors[type].Contains(model)");
    if (isNeighbour) neighboursOnSide.erase(found);

    const bool wasBlocked = isBlocked;
    UpdateStatus();
    const bool canBlock = side != LowerLayer;   // tiles below never block the ones above them
    return wasBlocked && canBlock;
}

// Removes this tile from the lists of its neighbours, and returns those that may have become free.
TileList TileModel::Clear() {
    TileList freed;
    for (const auto& [side, opposite] : oppositeSides) {
        for (const auto& neighbour : GetNeighbours(side)) {
            if (!neighbour) continue;   // the tile there no longer exists
            const bool mayBeFree = neighbour->RemoveNeighbour(opposite, *this);
            if (mayBeFree) freed.push_back(Engine::Hold(neighbour.Get()));
        }
    }
    isCleared = true;
    return freed;
}

void TileModel::ChangeStoneTypeDarting(StoneType newStoneType) {
    stoneType = newStoneType;
    UpdateStatus();
}

// Called when a neighbour has come or gone. Finds out whether the player can take this tile, or whether other tiles block it. Some
// tiles are in an envelope (`stoneType`), which has its own rules.
void TileModel::UpdateStatus() {
    const auto has = [this](NeighbourFlags side) { return !GetNeighbours(side).empty(); };
    isCovered = has(UpperLayer);    // another tile lies on this one, so the player can't take it
    isCovering = has(LowerLayer);   // this one lies on another tile
    if (stoneType == StoneType::Friendly) {   // the player can take the tile out of the envelope, even if both sides are blocked
        isInEnvelope = true;
        isBlocked = isCovered;
    } else if (TileData::IsEnvelopeStoneType(stoneType)) {   // opens if both sides are free, or all four of a super envelope
        const bool needsFourFreeSides = TileData::IsSuperEnvelopeStoneType(stoneType);
        const bool hasNeighbourAtSide = has(Left) || has(Right) || (needsFourFreeSides && (has(Top) || has(Bottom)));
        isInEnvelope = isCovered || hasNeighbourAtSide;
        isBlocked = isInEnvelope;
    } else {   // without an envelope, one free side is enough
        isInEnvelope = false;
        isBlocked = isCovered || (has(Left) && has(Right));
    }
}

}  // namespace Corvex::Zuzivaz
