#pragma once

#include "game/board/model/TileModel.h"

namespace Corvex::Zuzivaz {

// Tiles that the player removes in pairs. Two tiles match if they have the same lookup number.
class MatchableTileModel : public TileModel {
public:
    static constexpr bool Includes(TileType type) { return type == TileType::Face || type == TileType::Golden; }

    bool Matches(const MatchableTileModel& other) const { return this != &other && lookupNumber == other.lookupNumber; }

    int GetLookupNumber() const { return lookupNumber; }
    FaceType GetTile() const { return static_cast<FaceType>(lookupNumber); }
    virtual FaceType GetUndoFaceType() const { return GetTile(); }

protected:
    MatchableTileModel(const TileData& tileData, FaceType face)
        : TileModel(tileData), lookupNumber(FaceTypeExtensions::GetLookUpNumber(face)) {}

    int lookupNumber;
};

using MatchableTileRef = std::shared_ptr<MatchableTileModel>;

class FaceTileModel : public MatchableTileModel {
public:
    static constexpr bool Includes(TileType type) { return type == TileType::Face; }

    explicit FaceTileModel(const TileData& tileData)
        : MatchableTileModel(tileData, tileData.faceType), faceType(tileData.faceType) {}
    TileData GetTileData() const override;
    std::string ToString() const override;

    // Don't call SetFaceType() for tiles on a board. FaceLookup wouldn't find them under their new number.
    FaceType GetFaceType() const { return faceType; }
    void SetFaceType(FaceType face);
    FaceType GetUndoFaceType() const override { return faceType; }

    bool IsFixedFace() const { return !IsRandomFace(); }
    bool IsRandomFace() const { return faceType == FaceType::Random; }
    bool IsFlowersTileType() const { return FaceTypeExtensions::IsFlower(faceType); }
    bool IsSeasonsTileType() const { return FaceTypeExtensions::IsSeason(faceType); }
    bool IsNormalFace() const { return faceType != FaceType::Golden && faceType != FaceType::Bunny; }

private:
    FaceType faceType;
};

class GoldenTileModel : public MatchableTileModel {
public:
    static constexpr bool Includes(TileType type) { return type == TileType::Golden; }

    explicit GoldenTileModel(const TileData& tileData) : MatchableTileModel(tileData, FaceType::Golden) {}
    std::string ToString() const override { return TileModel::ToString() + " GoldenTile"; }
};

// A tile that has an effect when the player taps it. It needs no partner.
class SpecialTileModel : public TileModel {
public:
    static constexpr int BombAmount = 5;   // number of pairs; only used if there is no configuration
    static constexpr int MatchesToHighlight = 2;
    static constexpr float SecondsWon = 15;

    static constexpr bool Includes(TileType type) { return type == TileType::Special; }

    static std::shared_ptr<SpecialTileModel> Create(const TileData& tileData);   // null for types that only exist as power-ups
    explicit SpecialTileModel(const TileData& tileData) : TileModel(tileData), specialType(tileData.specialType) {}
    TileData GetTileData() const override { return {GetBaseBounds(), specialType, GetStoneType()}; }
    std::string ToString() const override;

    SpecialType GetSpecialType() const { return specialType; }

private:
    const SpecialType specialType;
};

// A teddy bear, which leaves the board as soon as it is free.
class TeddyTileModel : public TileModel {
public:
    static constexpr bool Includes(TileType type) { return type == TileType::Teddy; }

    explicit TeddyTileModel(const TileData& tileData) : TileModel(tileData) {}
    std::string ToString() const override { return TileModel::ToString() + " TeddyTile"; }
};

// An obstacle that never leaves the board.
class BlockTileModel : public TileModel {
public:
    static constexpr bool Includes(TileType type) { return type == TileType::Block; }

    explicit BlockTileModel(const TileData& tileData) : TileModel(tileData) {}
    std::string ToString() const override { return TileModel::ToString() + " BlockTile"; }
};

// A piece of luggage. It flies into a trunk as soon as the luggage is free and the trunk is open.
class LuggageTileModel : public TileModel {
public:
    static constexpr bool Includes(TileType type) { return type == TileType::Luggage; }

    explicit LuggageTileModel(const TileData& tileData) : TileModel(tileData), luggageType(tileData.luggageType) {}
    TileData GetTileData() const override;
    std::string ToString() const override { return TileModel::ToString() + " LuggageTile"; }

    LuggageType GetLuggageType() const { return luggageType; }

private:
    const LuggageType luggageType;
};

// A trunk for luggage. It opens when nothing lies on it, and leaves the board when there is no more luggage for it. A trunk is
// larger on the board than in the layout of the level.
class TrunkTileModel : public TileModel {
public:
    static constexpr bool Includes(TileType type) { return type == TileType::Trunk; }

    explicit TrunkTileModel(const TileData& tileData);
    TileData GetTileData() const override;
    std::string ToString() const override { return TileModel::ToString() + " TrunkTile"; }

    void SetBounds(const TileBounds& newBounds) override;

    LuggageType GetLuggageType() const { return luggageType; }
    bool Accepts(const LuggageTileModel& luggage) const {
        return luggageType == LuggageType::All || luggageType == luggage.GetLuggageType();
    }

    bool isOpen = false;

private:
    const LuggageType luggageType;
};

}  // namespace Corvex::Zuzivaz
