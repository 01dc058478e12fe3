#pragma once

#include <optional>

#include "game/content/OfferAddressables.h"
#include "game/events/offers/BaseOfferGroup.h"
#include "game/events/offers/SkinnableText.h"

namespace Corvex::Offers {

// One good of an offer that saves a level. It lies on a picture of the offer's skin, and the first one, for which the player
// is here, bears a badge.
class ImmediateBundleItem : public GenericBundleItem {
public:
    void UpdateItem(const Engine::SpriteRef& icon, const std::string& amountText, const Addressable& content) override;
    void MarkAsPrimary(const std::string& badge, const Addressable& content);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<SkinnableText> stockText;
    Engine::Handle<Engine::Image> bgImage, badgeImage;
    Engine::Handle<Engine::Text> tagTextField;
};

// A bundle that saves a level which is nearly lost: shuffles first. The popup of the level shows it, in the offer's lettering.
class ImmediateOfferGroup : public BaseOfferGroup {
public:
    void SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    std::vector<GoodType> ListGoods() const override;
    std::vector<ExtraGood> GetExtraItems() const override;   // the pass itself, if it is sold here
    void UpdateProductItems() override;
    void UpdateBuyButton() override;
    void UpdateStockView() override;
    void UpdateAddressableAssets() override;

private:
    using Part = ImmediateOfferAddressable::Part;

    std::string GetAddress(Part part) const;
    bool SellsPass() const { return sale.offer->type == OfferType::CityPassImmediate; }
    void OnActivatePressed();

    Engine::Handle<SkinnableText> offerHeader, stockText, endTime, priceTextVariant;
    Engine::Handle<Engine::SceneObject> stockGO, endTimeGO, priceGO;   // the price stands above the button, or on it
    Engine::Handle<Engine::Button> activateButton;
    Engine::Handle<Engine::Image> panelImage, panelTimer;
    std::optional<Engine::UtcTime> objectiveDate;
};

}  // namespace Corvex::Offers
