#pragma once

#include <array>
#include <bit>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Object.h"
#include "game/board/model/TileData.h"

namespace Corvex::Zuzivaz {

class FaceTileModel;
class TileModel;

using TileRef = std::shared_ptr<TileModel>;
using TileList = std::vector<TileRef>;

// A tile on a board. It knows its neighbours, and whether they block it.
//
// Removed tiles still exist in results, views and the undo stack, and undo can bring them back. The lists of neighbours are only
// complete after GameModel::UpdateTileNeighbours(). If a tile is removed, it disappears from the lists of its neighbours,
// but its own lists don't change.
class TileModel : public Engine::Object {
public:
    using Neighbours = std::vector<Engine::Handle<TileModel>>;

    static constexpr bool Includes(TileType) { return true; }

    static TileRef Create(const TileData& tileData);   // returns null if `specialType` only exists as a power-up
    virtual TileData GetTileData() const;
    virtual std::string ToString() const;

    // Check and cast the type of a tile, for example Is<FaceTileModel>(). This is faster than dynamic_cast.
    TileType GetType() const { return type; }
    template <class Kind>
    bool Is() const { return Kind::Includes(type); }
    template <class Kind>
    Kind* As() { return Is<Kind>() ? static_cast<Kind*>(this) : nullptr; }
    template <class Kind>
    const Kind* As() const { return Is<Kind>() ? static_cast<const Kind*>(this) : nullptr; }

    const TileBounds& GetBounds() const { return bounds; }
    const TileBounds& GetBaseBounds() const { return baseBounds; }   // as in the layout of the level
    virtual void SetBounds(const TileBounds& newBounds);
    bool IsExactOnTopOf(const TileModel& anotherTile) const;

    std::int32_t GetAnchorIndex() const { return anchorIndex; }
    StoneType GetStoneType() const { return stoneType; }
    // True until the tile's envelope has opened. The player can take a friendly tile out of its closed envelope. Darts can't hit
    // tiles in envelopes, and bombs take them last.
    bool IsInEnvelope() const { return isInEnvelope; }
    bool IsCovered() const { return isCovered; }
    bool IsCovering() const { return isCovering; }
    bool IsBlocked() const { return isBlocked; }
    bool IsCleared() const { return isCleared; }

    const Neighbours& GetNeighbours(NeighbourFlags side) const { return neighbours[GetIndex(side)]; }
    NeighbourFlags GetNeighbourFlags() const;   // all sides with neighbours
    bool HasNeighbour(NeighbourFlags flags) const { return (GetNeighbourFlags() & flags) != NeighbourFlags::None; }
    Neighbours GetNeighborsBlockingThisTile() const;

    void ResetNeighbours();
    void AddNeighbour(NeighbourFlags side, TileModel& tile);
    bool RemoveNeighbour(NeighbourFlags side, TileModel& tile);   // returns true if this tile may have become free

    // Clear() is called when the tile leaves the board, and returns the tiles that may have become free. Call Reset() when
    // the tile comes back.
    TileList Clear();
    void Reset() { isCleared = false; }

    void ChangeStoneTypeDarting(StoneType newStoneType);
    void ReleaseTileWithDart() { isBlocked = false; }   // makes the tile free until one of its neighbours changes

    // --- Set by GameModel. A tile whose partner was hit by a dart leaves the board as soon as it is free.
    bool hasLostPartner = false;
    bool watermark = false;
    bool stormAffected = false;

    // --- Replacement by boosters. `replacedTile` is the tile that this tile has replaced. isReplacedLater is true if this tile
    // was itself replaced by another tile.
    bool isChangeableByBoost = false;
    std::shared_ptr<FaceTileModel> replacedTile;
    bool isReplacedLater = false;

protected:
    explicit TileModel(const TileData& tileData);

    TileBounds baseBounds;
    TileBounds bounds;

private:
    static constexpr std::size_t GetIndex(NeighbourFlags side) {
        return std::countr_zero(static_cast<std::uint32_t>(side));
    }
    void UpdateStatus();

    const TileType type;
    const std::int32_t anchorIndex;
    StoneType stoneType;

    bool isInEnvelope = false;
    bool isCovered = false;
    bool isCovering = false;
    bool isBlocked = false;
    bool isCleared = false;
    std::array<Neighbours, 6> neighbours;
};

}  // namespace Corvex::Zuzivaz
