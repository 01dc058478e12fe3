#pragma once

#include "game/popups/framework/PopupBase.h"
#include "game/store/page/Store.h"

namespace Corvex::Zuzivaz {

struct ShopPopupData : PopupDataBase {
    bool hidesPopupsBelow = false;
};

// A small shop with gold and bundles, for players who don't have enough gold for something. It closes after the first purchase.
class PopupShop : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    ErrorType CheckOpenConditions(const PopupData& data) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnAdHelpPressed();

    Engine::Handle<Purchasable::Store> store;
    Engine::Handle<Engine::Button> adHelpButton;
};

}  // namespace Corvex::Zuzivaz
