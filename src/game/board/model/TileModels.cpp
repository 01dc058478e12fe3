#include "game/board/model/TileModels.h"

#include "engine/core/Enum.h"

namespace Corvex::Zuzivaz {

TileData FaceTileModel::GetTileData() const { return {GetBaseBounds(), faceType, GetStoneType(), GetAnchorIndex()}; }

std::string FaceTileModel::ToString() const { return TileModel::ToString() + " FaceTile: " + Engine::ToName(faceType); }

void FaceTileModel::SetFaceType(FaceType face) {
    faceType = face;
    lookupNumber = FaceTypeExtensions::GetLookUpNumber(face);
}

// Special tiles, such as bombs, have an effect when the player taps them. Returns null if the kind isn't a tile: some effects only
// exist as power-ups, in the bar below the board.
std::shared_ptr<SpecialTileModel> SpecialTileModel::Create(const TileData& tileData) {
    switch (tileData.specialType) {
        case SpecialType::Bomb:
        case SpecialType::Hint:
        case SpecialType::Time:
        case SpecialType::Combo: return std::make_shared<SpecialTileModel>(tileData);
        default: return nullptr;
    }
}

std::string SpecialTileModel::ToString() const {
    return TileModel::ToString() + " SpecialTile: " + Engine::ToName(specialType);
}

TileData LuggageTileModel::GetTileData() const {
    TileData data = TileModel::GetTileData();
    data.luggageType = luggageType;
    return data;
}

TrunkTileModel::TrunkTileModel(const TileData& tileData) : TileModel(tileData), luggageType(tileData.luggageType) {
    TrunkTileModel::SetBounds(tileData.bounds);
}

TileData TrunkTileModel::GetTileData() const {
    TileData data = TileModel::GetTileData();
    data.luggageType = luggageType;
    return data;
}

void TrunkTileModel::SetBounds(const TileBounds& newBounds) {
    constexpr TileSize lidAndLuggage = {4, 2, 0};
    baseBounds = newBounds;
    bounds = {newBounds.position, newBounds.size + lidAndLuggage};
}

}  // namespace Corvex::Zuzivaz
