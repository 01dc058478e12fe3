#include "game/words/TileTypes.h"

#include <array>

#include "engine/core/Enum.h"

namespace Corvex::Zuzivaz {

// The faces of the tiles are divided into suits, like cards. Returns the first and last face of the suit to which `face` belongs,
// for example Bamboo1 and Bamboo9. Golden tiles and dogs have no suit. For them, returns {Random, Random}.
std::pair<FaceType, FaceType> FaceTypeExtensions::GetRange(FaceType face) {
    using enum FaceType;
    static constexpr std::array<std::pair<FaceType, FaceType>, 7> suits = {{
        {Dots1, Dots9},
        {Bamboo1, Bamboo9},
        {Characters1, Characters9},
        {WindsEast, WindsNorth},
        {DragonsRed, DragonsWhite},
        {FlowersPlum, FlowersBamboo},
        {SeasonsSpring, SeasonsWinter},
    }};
    if (face == Random) return suits.front();   // tiles that have no face yet count as dots
    for (const auto& [first, last] : suits) {
        if (first <= face && face <= last) return {first, last};
    }
    return {Random, Random};
}

PopupShopReason SpecialTypeExtensions::ToContinuePopupShopReason(SpecialType specialType) {
    const auto reason = Engine::FromName<PopupShopReason>("Continue" + Engine::ToName(specialType));
    return reason.value_or(PopupShopReason::Unknown);
}

}  // namespace Corvex::Zuzivaz
