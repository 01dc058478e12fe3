#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Explains a benefit of the shop, and has a button that opens the shop. If the player taps this button,
// the popup's onClose isn't called until they have left the shop.
class PopupToShop : public PopupBase {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

    virtual std::string GetText() const = 0;
    virtual PopupShopReason GetReason() const { return PopupShopReason::Unknown; }

private:
    void OnShop();

    Engine::Handle<Engine::Text> text;
    Engine::Handle<Engine::Button> shopButton;
};

// Explains that any purchase removes the ads.
class PopupNoAds : public PopupToShop {
protected:
    std::string GetText() const override;
};

// Explains that the player can buy unlimited lives for a limited time.
class PopupUnlimitedHearts : public PopupToShop {
public:
    ErrorType CheckOpenConditions(const PopupData& data) override;

protected:
    std::string GetText() const override;
    PopupShopReason GetReason() const override { return PopupShopReason::UnlimitedHeart; }

private:
    static std::optional<int> GetShortestOffer();   // in minutes
};

}  // namespace Corvex::Zuzivaz
