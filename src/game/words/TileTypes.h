#pragma once

#include <cstdint>
#include <utility>

#include "game/words/PopupShopReason.h"

namespace Corvex::Zuzivaz {

enum class TileType : std::int32_t { Face, Golden, Teddy, Special, Block, Luggage, Trunk };

// Whether a tile is in an envelope. A Normal envelope opens when the left and right sides are free, and a Super envelope when
// all four sides are free. Opaque envelopes only look different. Friendly tiles have no envelope, and need no free sides.
enum class StoneType : std::int32_t { None, Normal, Super, Friendly, OpaqueNormal, OpaqueSuper };

enum class FaceType : std::int32_t {
    Random,   // gets a face when the board is built
    Dots1, Dots2, Dots3, Dots4, Dots5, Dots6, Dots7, Dots8, Dots9,
    Bamboo1, Bamboo2, Bamboo3, Bamboo4, Bamboo5, Bamboo6, Bamboo7, Bamboo8, Bamboo9,
    Characters1, Characters2, Characters3, Characters4, Characters5, Characters6, Characters7, Characters8, Characters9,
    WindsEast, WindsSouth, WindsWest, WindsNorth,
    DragonsRed, DragonsGreen, DragonsWhite,
    FlowersPlum, FlowersOrchid, FlowersChrysanthemum, FlowersBamboo,
    SeasonsSpring, SeasonsSummer, SeasonsAutumn, SeasonsWinter,
    Golden,
    Bunny,   // shows a dog
    Count
};

// Only Bomb, Hint, Time and Combo exist as tiles. All others are power-ups or boosters.
enum class SpecialType : std::int32_t {
    None, Bomb, Hint, Time, Shuffle, Combo, Undo, Dart, Storm, SuperBomb, HighlightBoost = 1000
};

enum class LuggageType : std::int32_t { All, Blue, Pink, Yellow };

namespace FaceTypeExtensions {

constexpr bool IsFlower(FaceType face) { return face >= FaceType::FlowersPlum && face <= FaceType::FlowersBamboo; }
constexpr bool IsSeason(FaceType face) { return face >= FaceType::SeasonsSpring && face <= FaceType::SeasonsWinter; }

// Two tiles match if their lookup numbers are equal. All flowers have the same number, and so do all seasons.
constexpr int GetLookUpNumber(FaceType face) {
    if (IsFlower(face)) return static_cast<int>(FaceType::FlowersPlum);
    if (IsSeason(face)) return static_cast<int>(FaceType::SeasonsSpring);
    return static_cast<int>(face);
}
constexpr bool Equals(FaceType face, FaceType faceToCompare) {
    return GetLookUpNumber(face) == GetLookUpNumber(faceToCompare);
}

std::pair<FaceType, FaceType> GetRange(FaceType face);   // first and last face of the same suit

}  // namespace FaceTypeExtensions

namespace SpecialTypeExtensions {

// Returns Unknown if players can't buy this type to continue a level.
PopupShopReason ToContinuePopupShopReason(SpecialType specialType);

}  // namespace SpecialTypeExtensions
}  // namespace Corvex::Zuzivaz
