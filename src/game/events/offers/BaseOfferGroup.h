#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/config/liveops/CorvexOffer.h"
#include "game/config/records/Product.h"
#include "game/events/offers/BundleGroup.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/store/purchases/PurchaseGuard.h"

namespace Corvex::Zuzivaz {
class PopupPurchaseBase;
}

namespace Corvex::Offers {

// Shows one bundle of an offer: its goods, its price, how much the player saves, and how many are left.
class BaseOfferGroup : public BundleGroup {
public:
    // Data that is the same for all bundles of an offer.
    struct Sale {
        Engine::Handle<Zuzivaz::PopupPurchaseBase> popup;   // handles the purchase
        std::shared_ptr<const CorvexOffer> offer;
        OfferSetting* setting = nullptr;
        Addressable content;                                // the pictures of the offer's skin; may be null
    };
    virtual void SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts);

    StockedBundleSetting& GetStocked() const { return sale.setting->GetBundles()[bundle.id]; }
    const Engine::Handle<Engine::Button>& GetBuyButton() const { return buyButton; }
    bool IsForSale() const;
    bool IsBuying() const;

    void Describe(Engine::Fields& fields) override;

protected:
    using BenefitLabelType = OfferAppearance::BenefitLabelType;
    struct BenefitLabelObject {
        BenefitLabelType type = BenefitLabelType::None;
        Engine::Handle<Engine::SceneObject> labelObject;
        Engine::Handle<Engine::Text> text;

        void Describe(Engine::Fields& fields);
    };

    void OnCreate() override;
    virtual void UpdateBuyButton();
    virtual void UpdateStockView();
    virtual void UpdateAddressableAssets() {}

    OfferAppearance GetAppearance() const { return sale.offer->appearance.value_or(OfferAppearance()); }
    bool IsFree() const;
    std::string GetPriceText() const;        // the price as the button shows it: in money, gold or shells
    std::string GetMoneyPriceText() const;   // only for bundles that the player buys for money
    bool IsSoldOut() const;   // whether to show the bundle as sold out; false if the offer disappears instead

    Sale sale;
    const BenefitLabelObject* bonusLabel = nullptr;   // the label that tells how much the player saves; null if there is none
    Engine::Handle<Engine::Button> buyButton;
    Engine::Handle<Engine::Text> priceText;

private:
    void OnBuyButtonClicked();
    std::optional<Bundle> FindChangedBundle() const;
    void SetBonusTags(double shopPrice, double offerPrice, bool isGoldPrice);
    std::string GetShopPriceText(double shopPrice, double offerPrice, bool isGoldPrice) const;
    void HideBonusTags();
    BenefitLabelType GetLabelType() const;

    std::vector<BenefitLabelObject> benefitLabelObjects;
    Engine::Handle<Engine::SceneObject> notSoldOutGO, soldOutGO;
    Product product;
    PurchaseGuard purchaseGuard;
};

}  // namespace Corvex::Offers
