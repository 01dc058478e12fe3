#include "game/words/TileTypes.h"

#include <algorithm>
#include <array>

#include "engine/core/Enum.h"

namespace Corvex::Zuzivaz {

// Returns the first and last face of the suit that `face` belongs to, for example Bamboo1 and Bamboo9. Returns {Random, Random} for
// faces that have no suit, such as Golden. `face` must not be Random itself.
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
    const auto suit = std::ranges::find_if(suits, [face](const auto& range) { return face <= range.second; });
    return suit != suits.end() ? *suit : std::pair(Random, Random);
}

PopupShopReason SpecialTypeExtensions::ToContinuePopupShopReason(SpecialType specialType) {
    const auto reason = Engine::FromName<PopupShopReason>("Continue" + Engine::ToName(specialType));
    return reason.value_or(PopupShopReason::Unknown);
}

}  // namespace Corvex::Zuzivaz
