#include "game/content/EventAddressables.h"

#include "game/content/AddressableManager.h"

namespace Corvex {

void EventAddressable::ReleasePopupAssets(AddressableManager& manager) const { manager.ReleaseAssets(GetPopupAddresses()); }

// Returns all pictures of a small task (micro event), so that they are downloaded together.
std::vector<std::string> MicroEventAddressable::GetAdditionalAddresses() const {
    auto addresses = GetAssetAddresses();
    addresses.push_back(GetEventMenuIconBackSpriteAddress());
    return addresses;
}

// Returns the pictures of a small task (micro event) that are loaded and released together. The background of the icon isn't one of
// them: not every skin has it.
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

// Returns the address of a picture of the lighthouse (streak event). It has no underscores: "event_info" becomes "eventinfo".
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
