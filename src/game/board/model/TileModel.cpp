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

NeighbourFlags TileModel::GetNeighbourFlags() const {
    NeighbourFlags flags = None;
    for (const auto& [side, opposite] : oppositeSides) {   // this table contains each side once
        if (!GetNeighbours(side).empty()) flags |= side;
    }
    return flags;
}

// Returns all tiles that can keep this tile from being free: those that lie on it, and those at its sides. Friendly tiles need no
// free sides, and tiles in a super envelope need four.
TileModel::Neighbours TileModel::GetNeighborsBlockingThisTile() const {
    Neighbours blocking = GetNeighbours(UpperLayer);
    const auto add = [&](NeighbourFlags side) {
        blocking.insert(blocking.end(), GetNeighbours(side).begin(), GetNeighbours(side).end());
    };
    if (stoneType != StoneType::Friendly) {
        add(Left);
        add(Right);
    }
    if (TileData::IsSuperEnvelopeStoneType(stoneType)) {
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
    Neighbours& list = neighbours[GetIndex(side)];
    if (!Sampling::Sampler::IsSampling()) {   // this search is too slow while tools play thousands of games
        const bool isNew = std::ranges::find(list, &tile) == list.end();
        Assert::IsTrue(isNew, "!Neighbors[type].Contains(model)");
    }
    list.push_back(tile);
    UpdateStatus();
}

// Called when a neighbour leaves the board. Returns true if this tile may look different now.
bool TileModel::RemoveNeighbour(NeighbourFlags side, TileModel& tile) {
    Neighbours& list = neighbours[GetIndex(side)];
    const auto found = std::ranges::find(list, &tile);
    const bool contains = found != list.end();
    // While tools play thousands of games (sampling), the board skips such checks.
    if (!Sampling::Sampler::IsSampling()) Assert::IsTrue(contains, "Neighbors[type].Contains(model)");
    if (contains) list.erase(found);

    const bool wasBlocked = isBlocked;
    UpdateStatus();
    const bool canBlock = side != LowerLayer;   // tiles below never block this tile
    // The tile may have become free. If it is still blocked, it may lie in an envelope, which has opened a bit further.
    return wasBlocked && canBlock;
}

// Removes this tile from the lists of its neighbours, and returns those that may have become free.
TileList TileModel::Clear() {
    TileList freed;
    for (const auto& [side, opposite] : oppositeSides) {
        for (const auto& neighbour : GetNeighbours(side)) {
            if (!neighbour) continue;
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

// Decides whether the player can take this tile, after a neighbour has come or gone. Nothing may lie on the tile. What else is
// necessary depends on its envelope (`stoneType`), if it has one.
void TileModel::UpdateStatus() {
    const auto has = [this](NeighbourFlags side) { return !GetNeighbours(side).empty(); };
    isCovered = has(UpperLayer);
    isCovering = has(LowerLayer);
    if (stoneType == StoneType::Friendly) {   // the player can take the tile out of the envelope, even if both sides are blocked
        isBlocked = isCovered;
        isInEnvelope = true;
    } else if (TileData::IsEnvelopeStoneType(stoneType)) {   // opens if both sides are free, or all four of a super envelope
        const bool isSuper = TileData::IsSuperEnvelopeStoneType(stoneType);
        isInEnvelope = isCovered || has(Left) || has(Right) || (isSuper && (has(Top) || has(Bottom)));
        isBlocked = isInEnvelope;
    } else {   // an ordinary tile needs one free side
        isBlocked = isCovered || (has(Left) && has(Right));
        isInEnvelope = false;
    }
}

}  // namespace Corvex::Zuzivaz
