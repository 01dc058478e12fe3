#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Tells what the shop is good for, and leads there. Who waits for this popup then waits for the shop.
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

// Buying removes the ads.
class PopupNoAds : public PopupToShop {
protected:
    std::string GetText() const override;
};

// Lives can be unlimited for a while.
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
