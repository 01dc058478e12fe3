#include "game/content/EventAddressables.h"

#include "game/content/AddressableManager.h"

namespace Corvex {

void EventAddressable::ReleasePopupAssets(AddressableManager& manager) const { manager.ReleaseAssets(GetPopupAddresses()); }

std::vector<std::string> MicroEventAddressable::GetAdditionalAddresses() const {
    auto addresses = GetAssetAddresses();
    addresses.push_back(GetEventMenuIconBackSpriteAddress());
    return addresses;
}

std::vector<std::string> MicroEventAddressable::GetAssetAddresses() const {
    return {GetEventMenuIconSpriteAddress(),
            GetEventPopupSpriteAddress(),
            GetEventGoalCompleteSpriteAddress(),
            GetEventProgressBarWatermarkSpriteAddress(),
            GetEventProgressBarBackgroundSpriteAddress(),
            GetEventOnTileWatermarkSpriteAddress(),
            GetEventLoseLevelWatermarkSpriteAddress(),
            GetEventProgressBarRopeSpriteAddress()};
}

std::vector<std::string> MicroEventAddressable::GetPopupAddresses() const {
    return {GetEventPopupSpriteAddress(), GetEventGoalCompleteSpriteAddress()};
}

}  // namespace Corvex
