#pragma once

#include <optional>

#include "game/content/OfferAddressables.h"
#include "game/events/offers/BaseOfferGroup.h"
#include "game/events/offers/SkinnableText.h"

namespace Corvex::Offers {

// An item of an ImmediateOfferGroup. Its background is a picture from the offer's skin. There are plus signs between the items.
// The first item after the gold is what the player needs most, so it has a badge.
class ImmediateBundleItem : public GenericBundleItem {
public:
    void UpdateItem(const Engine::SpriteRef& icon, const std::string& amountText, const Addressable& content) override;
    void ShowPlus(const ImmediateBundleItem& previous, const Addressable& content);   // between this item and the previous one
    void MarkAsPrimary(const std::string& badge, const Addressable& content);
    void HideBackground() { bgImage->GetObject().SetActive(false); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<SkinnableText> stockText;
    Engine::Handle<Engine::Image> bgImage, badgeImage, productPlus;
    Engine::Handle<Engine::Text> tagTextField;
};

// Sells a bundle to players who have run out of moves in a level. This view is a part of the popup that opens in that
// situation. It shows shuffles before all other goods, and uses the font styles of the offer's skin.
class ImmediateOfferGroup : public BaseOfferGroup {
public:
    void SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    std::vector<GoodType> ListGoods() const override;
    std::vector<ExtraGood> GetExtraItems() const override;   // the city pass, if the offer sells it
    void UpdateProductItems() override;
    void UpdateBuyButton() override;
    void UpdateStockView() override;
    void UpdateAddressableAssets() override;

private:
    using Part = ImmediateOfferAddressable::Part;

    std::string GetAddress(Part part) const;
    bool SellsPass() const { return sale.offer->type == OfferType::CityPassImmediate; }
    std::optional<Engine::UtcTime> FindEndDate() const;
    void OnActivatePressed();

    Engine::Handle<SkinnableText> offerHeader, stockText, endTime, priceAboveButton;
    // priceGO shows the price above the button. It is hidden if the offer shows the price on the button.
    Engine::Handle<Engine::SceneObject> stockGO, endTimeGO, priceGO;
    Engine::Handle<Engine::Button> activateButton;
    Engine::Handle<Engine::Image> panelImage, panelTimer;
    std::optional<Engine::UtcTime> endDate;   // empty if the offer never ends
};

}  // namespace Corvex::Offers
