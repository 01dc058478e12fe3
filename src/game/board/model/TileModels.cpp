#include "game/board/model/TileModels.h"

#include "engine/core/Enum.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

TileData FaceTileModel::GetTileData() const { return {GetBaseBounds(), faceType, GetStoneType(), GetAnchorIndex()}; }

std::string FaceTileModel::ToString() const { return TileModel::ToString() + " FaceTile: " + Engine::ToName(faceType); }

void FaceTileModel::SetFaceType(FaceType face) {
    faceType = face;
    lookupNumber = FaceTypeExtensions::GetLookUpNumber(face);
}

std::shared_ptr<SpecialTileModel> SpecialTileModel::Create(const TileData& tileData) {
    switch (tileData.specialType) {
        case SpecialType::Bomb: return std::make_shared<BombSpecialTileModel>(tileData);
        case SpecialType::Hint: return std::make_shared<HintSpecialTileModel>(tileData);
        case SpecialType::Time: return std::make_shared<TimeSpecialTileModel>(tileData);
        case SpecialType::Combo: return std::make_shared<ComboSpecialTileModel>(tileData);
        default: return nullptr;
    }
}

SpecialTileModel::SpecialTileModel(const TileData& tileData, SpecialType expected)
    : TileModel(tileData), specialType(tileData.specialType) {
    Assertions::Assert::AreEqual(expected, specialType);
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
