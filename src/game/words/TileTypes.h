#pragma once

#include <cstdint>
#include <utility>

#include "game/words/PopupShopReason.h"

namespace Corvex::Zuzivaz {

enum class TileType : std::int32_t { Face, Golden, Teddy, Special, Block, Luggage, Trunk };

// What wraps a tile, by what it needs to come off: both sides free, or all four. A friendly one asks for no side at all.
// The opaque ones only look different.
enum class StoneType : std::int32_t { None, Normal, Super, Friendly, OpaqueNormal, OpaqueSuper };

enum class FaceType : std::int32_t {
    Random,   // dealt when the board is built
    Dots1, Dots2, Dots3, Dots4, Dots5, Dots6, Dots7, Dots8, Dots9,
    Bamboo1, Bamboo2, Bamboo3, Bamboo4, Bamboo5, Bamboo6, Bamboo7, Bamboo8, Bamboo9,
    Characters1, Characters2, Characters3, Characters4, Characters5, Characters6, Characters7, Characters8, Characters9,
    WindsEast, WindsSouth, WindsWest, WindsNorth,
    DragonsRed, DragonsGreen, DragonsWhite,
    FlowersPlum, FlowersOrchid, FlowersChrysanthemum, FlowersBamboo,
    SeasonsSpring, SeasonsSummer, SeasonsAutumn, SeasonsWinter,
    Golden,
    Bunny,   // the dog
    Count
};

// Only bomb, hint, time and combo exist as tiles; the others are used from the bar or brought along.
enum class SpecialType : std::int32_t {
    None, Bomb, Hint, Time, Shuffle, Combo, Undo, Dart, Storm, SuperBomb, HighlightBoost = 1000
};

enum class LuggageType : std::int32_t { All, Blue, Pink, Yellow };

namespace FaceTypeExtensions {

constexpr bool IsFlower(FaceType face) { return face >= FaceType::FlowersPlum && face <= FaceType::FlowersBamboo; }
constexpr bool IsSeason(FaceType face) { return face >= FaceType::SeasonsSpring && face <= FaceType::SeasonsWinter; }

// Two tiles match when their numbers are equal: all flowers share one, and all seasons.
constexpr int GetLookUpNumber(FaceType face) {
    if (IsFlower(face)) return static_cast<int>(FaceType::FlowersPlum);
    if (IsSeason(face)) return static_cast<int>(FaceType::SeasonsSpring);
    return static_cast<int>(face);
}
constexpr bool Equals(FaceType face, FaceType faceToCompare) {
    return GetLookUpNumber(face) == GetLookUpNumber(faceToCompare);
}

std::pair<FaceType, FaceType> GetRange(FaceType face);   // the first and last of its suit

}  // namespace FaceTypeExtensions

namespace SpecialTypeExtensions {

PopupShopReason ToContinuePopupShopReason(SpecialType specialType);   // Unknown where none is sold to go on with

}  // namespace SpecialTypeExtensions
}  // namespace Corvex::Zuzivaz
