#pragma once

#include "game/content/BaseAddressable.h"

namespace Corvex {

class AddressableManager;

// The pictures of timed events, by the skin that the configuration names. What a popup alone shows is given back when it
// is gone.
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

    std::vector<std::string> GetAdditionalAddresses() const override;   // all nine
    std::vector<std::string> GetAssetAddresses() const override;        // all but the back of the icon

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

class StreakEventAddressable : public EventAddressable {
public:
    explicit StreakEventAddressable(std::string eventSkin) : EventAddressable("StreakEvents", std::move(eventSkin)) {}

    std::string GetEventInfoSpriteAddress() const { return AddAddress("EventInfo"); }
    std::string GetEventIntroSpriteAddress() const { return AddAddress("EventIntro"); }
    std::vector<std::string> GetAdditionalAddresses() const override { return GetAssetAddresses(); }
    std::vector<std::string> GetAssetAddresses() const override {
        return {GetEventInfoSpriteAddress(), GetEventIntroSpriteAddress()};
    }

protected:
    std::vector<std::string> GetPopupAddresses() const override { return GetAssetAddresses(); }
};

}  // namespace Corvex
