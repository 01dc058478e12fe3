#pragma once

#include "game/config/liveops/CorvexOffer.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/events/offers/BaseSkinnedMultiContainer.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"

namespace Corvex {

class OfferContainer : public BaseSkinnedMultiContainer<CorvexOffer, OfferSetting> {
protected:
    void OnCreate() override;
    Items GetActiveItems() override;
    bool CanShowItem() const override;
    void ShowEventPopup(const Item& item, Placements placement, std::function<void()> afterAction) override;
    Addressable GetAddressable(const Item& item) const override;
    std::string GetIconAddress(const BaseAddressable& content) const override;
    void ItemsVisibilityChanged() override;
};

// The button of a micro event. Unlike the button of an offer, it also shows the player's progress.
class MicroEventContainer : public BaseSkinnedMultiContainer<MicroEvent, MicroEventSetting> {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    Items GetActiveItems() override;
    void ShowEventPopup(const Item& item, Placements placement, std::function<void()> afterAction) override;
    Addressable GetAddressable(const Item& item) const override;
    std::string GetIconAddress(const BaseAddressable& content) const override;
    void LoadAddressable(const BaseAddressable& content) override;
    void EndExpiredItems() override;
    void FinalShowSetup(const Item& item) override;

private:
    Engine::Handle<Engine::Image> fillbarBar, buttonImageBack;
};

}  // namespace Corvex
