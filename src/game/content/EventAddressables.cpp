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

std::string StreakEventAddressable::GetSpriteAddress(std::string_view picture) const {
    std::string name(picture);
    std::erase(name, '_');
    return AddAddress(name);
}

std::vector<std::string> StreakEventAddressable::GetAssetAddresses() const {
    std::vector<std::string> addresses;
    for (const std::string_view picture : pictures) addresses.push_back(GetSpriteAddress(picture));
    return addresses;
}

}  // namespace Corvex
