#pragma once

#include "game/board/model/TileBounds.h"
#include "game/words/TileTypes.h"

namespace Corvex::Zuzivaz {

// A tile in the layout of a level.
struct TileData {
    TileBounds bounds;
    TileType type = TileType::Face;
    FaceType faceType = FaceType::Random;
    SpecialType specialType = SpecialType::None;
    StoneType stoneType = StoneType::None;
    LuggageType luggageType = LuggageType::All;
    std::int32_t softAnchorIndex = 0;   // all tiles with the same index get the same face; 0 if there is no such group

    TileData() = default;
    TileData(const TileBounds& bounds, FaceType faceType, StoneType stoneType, std::int32_t anchorIndex)
        : bounds(bounds), faceType(faceType), stoneType(stoneType), softAnchorIndex(anchorIndex) {}
    TileData(const TileBounds& bounds, TileType type, StoneType stoneType)
        : bounds(bounds), type(type), stoneType(stoneType) {}
    TileData(const TileBounds& bounds, SpecialType specialType, StoneType stoneType)
        : bounds(bounds), type(TileType::Special), specialType(specialType), stoneType(stoneType) {}

    TileData MakeCopy(const TileBounds& newBounds) const {
        TileData copy = *this;
        copy.bounds = newBounds;
        return copy;
    }

    static constexpr bool IsNormalEnvelopeStoneType(StoneType type) {
        return type == StoneType::Normal || type == StoneType::OpaqueNormal;
    }
    static constexpr bool IsSuperEnvelopeStoneType(StoneType type) {
        return type == StoneType::Super || type == StoneType::OpaqueSuper;
    }
    static constexpr bool IsEnvelopeStoneType(StoneType type) {
        return IsNormalEnvelopeStoneType(type) || IsSuperEnvelopeStoneType(type);
    }

    bool operator==(const TileData&) const = default;
};

}  // namespace Corvex::Zuzivaz
