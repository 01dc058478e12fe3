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

// One tile of a board: what lies around it, and what follows from that.
//
// The board shares its tiles with results, views and the undo history, so that a tile which was taken away can come
// back. Its neighbours are as the board last linked them; taking it away removes it from their lists and leaves its own.
class TileModel : public Engine::Object {
public:
    using Neighbours = std::vector<Engine::Handle<TileModel>>;

    static constexpr bool Includes(TileType) { return true; }

    static TileRef Create(const TileData& tileData);   // none for what is no tile
    virtual TileData GetTileData() const;
    virtual std::string ToString() const;

    // What kind of tile this is: Is<FaceTileModel>(). Boards ask it too often for dynamic_cast.
    TileType GetType() const { return type; }
    template <class Kind>
    bool Is() const { return Kind::Includes(type); }
    template <class Kind>
    Kind* As() { return Is<Kind>() ? static_cast<Kind*>(this) : nullptr; }
    template <class Kind>
    const Kind* As() const { return Is<Kind>() ? static_cast<const Kind*>(this) : nullptr; }

    const TileBounds& GetBounds() const { return bounds; }
    const TileBounds& GetBaseBounds() const { return baseBounds; }   // as in the layout
    virtual void SetBounds(const TileBounds& newBounds);
    bool IsExactOnTopOf(const TileModel& anotherTile) const;

    std::int32_t GetAnchorIndex() const { return anchorIndex; }
    StoneType GetStoneType() const { return stoneType; }
    bool HasStoneProperty() const { return hasStoneProperty; }   // the stone still holds the tile
    bool IsCovered() const { return isCovered; }
    bool IsCovering() const { return isCovering; }
    bool IsBlocked() const { return isBlocked; }
    bool IsCleared() const { return isCleared; }

    const Neighbours& GetNeighbours(NeighbourFlags side) const { return neighbours[GetIndex(side)]; }
    NeighbourFlags GetNeighbourFlags() const;   // the sides where there are any
    bool HasNeighbour(NeighbourFlags flags) const { return (GetNeighbourFlags() & flags) != NeighbourFlags::None; }
    Neighbours GetNeighborsBlockingThisTile() const;

    void ResetNeighbours();
    void AddNeighbour(NeighbourFlags side, TileModel& tile);
    bool RemoveNeighbour(NeighbourFlags side, TileModel& tile);   // true: this tile may have become free

    // Taken off the board, and put back. The tiles that may have become free are returned.
    TileList Clear();
    void Reset() { isCleared = false; }

    void ChangeStoneTypeDarting(StoneType newStoneType);
    void ReleaseTileWithDart() { isBlocked = false; }   // until its neighbours change

    // Marks that others set: a darted tile waits to leave the board as soon as it is free.
    bool isDarted = false;
    bool watermark = false;
    bool stormAffected = false;

    // A booster's tile remembers the one whose place it took, and is never replaced itself.
    bool isChangeableByBoost = false;
    std::shared_ptr<FaceTileModel> oldTile;
    bool isOldTile = false;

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

    bool hasStoneProperty = false;
    bool isCovered = false;
    bool isCovering = false;
    bool isBlocked = false;
    bool isCleared = false;
    std::array<Neighbours, 6> neighbours;
};

}  // namespace Corvex::Zuzivaz
