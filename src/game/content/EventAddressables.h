#pragma once

#include "game/content/BaseAddressable.h"

namespace Corvex {

class AddressableManager;

// Pictures of a timed event. They depend on the skin that the configuration names. ReleasePopupAssets()
// frees the pictures that are only used in popups.
class EventAddressable : public BaseAddressable {
public:
    EventAddressable(const std::string& folder, std::string eventSkin)
        : BaseAddressable(folder + '/' + eventSkin), eventSkin(std::move(eventSkin)) {}

    const std::string& GetEventSkin() const { return eventSkin; }
    void ReleasePopupAssets(AddressableManager& manager) const;

protected:
    virtual std::vector<std::string> GetPopupAddresses() const = 0;

private:
    std::string eventSkin;
};

class MicroEventAddressable : public EventAddressable {
public:
    explicit MicroEventAddressable(std::string eventSkin) : EventAddressable("MicroEvents", std::move(eventSkin)) {}

    std::string GetEventPopupSpriteAddress() const { return AddAddress("EventPopup"); }
    std::string GetEventMenuIconSpriteAddress() const { return AddAddress("IconFront"); }
    std::string GetEventMenuIconBackSpriteAddress() const { return AddAddress("IconBack"); }
    std::string GetEventGoalCompleteSpriteAddress() const { return AddAddress("GoalComplete"); }
    std::string GetEventProgressBarWatermarkSpriteAddress() const { return AddAddress("ProgressBarWatermark"); }
    std::string GetEventProgressBarBackgroundSpriteAddress() const { return AddAddress("ProgressBarBg"); }
    std::string GetEventOnTileWatermarkSpriteAddress() const { return AddAddress("TileWatermark"); }
    std::string GetEventLoseLevelWatermarkSpriteAddress() const { return AddAddress("LoseWatermark"); }
    std::string GetEventProgressBarRopeSpriteAddress() const { return AddAddress("ProgressBarRope"); }

    std::vector<std::string> GetAdditionalAddresses() const override;
    std::vector<std::string> GetAssetAddresses() const override;        // addresses of all pictures except the back of the icon

protected:
    std::vector<std::string> GetPopupAddresses() const override;
};

class MicroEventInfoAddressable : public EventAddressable {
public:
    explicit MicroEventInfoAddressable(std::string eventSkin) : EventAddressable("MicroEventsInfo", std::move(eventSkin)) {}

    std::string GetEventInfoSpriteAddress() const { return AddAddress("EventInfo"); }
    std::vector<std::string> GetAdditionalAddresses() const override { return {GetEventInfoSpriteAddress()}; }
    std::vector<std::string> GetAssetAddresses() const override { return {GetEventInfoSpriteAddress()}; }

protected:
    std::vector<std::string> GetPopupAddresses() const override { return GetAssetAddresses(); }
};

// The pictures of the lighthouse that a skin may replace, as they are called in art/streak. The address of "event_info" ends in
// "/eventinfo".
class StreakEventAddressable : public BaseAddressable {
public:
    static constexpr std::string_view pictures[] = {"event_info", "event_intro", "base", "floor", "floor_lit_cat",
                                                    "floor_lit_flowers", "floor_lit_lamp", "terrace", "balcony", "button"};

    explicit StreakEventAddressable(const std::string& eventSkin) : BaseAddressable("StreakEvents/" + eventSkin) {}

    std::string GetSpriteAddress(std::string_view picture) const;
    std::vector<std::string> GetAssetAddresses() const override;
};

}  // namespace Corvex
