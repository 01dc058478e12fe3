#include "game/events/offers/BaseOfferGroup.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/offers/PopupPurchaseBase.h"
#include "game/foundation/extensions/Percentages.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/store/purchases/CurrencyStringFormatter.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/ProductMetadataExtension.h"

namespace Corvex::Offers {

using Extension::StringExtensions;

void BaseOfferGroup::BenefitLabelObject::Describe(Engine::Fields& fields) { AUTHORED(fields, type, labelObject, text); }

void BaseOfferGroup::Describe(Engine::Fields& fields) {
    BundleGroup::Describe(fields);
    AUTHORED(fields, benefitLabelObjects, buyButton, priceText, notSoldOutGO, soldOutGO);
}

void BaseOfferGroup::OnCreate() {
    BundleGroup::OnCreate();
    buyButton->clicked.Add(this, &BaseOfferGroup::OnBuyButtonClicked);
}

// Shows one of the bundles that an offer sells. A bundle without a product is free.
void BaseOfferGroup::SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) {
    sale = newSale;
    const Product* newProduct = GetConfiguration().GetProductById(newBundle.productId);
    product = newProduct ? *newProduct : Product();
    BundleGroup::SetContent(newBundle, newLayouts, sale.content);
    UpdateBuyButton();
    UpdateStockView();
    UpdateAddressableAssets();
}

bool BaseOfferGroup::IsForSale() const {
    return sale.popup && sale.setting->IsActive(*sale.offer) && GetStocked().stock.GetValue() > 0;
}
bool BaseOfferGroup::IsBuying() const { return sale.popup && sale.popup->IsBuying(); }

bool BaseOfferGroup::IsFree() const {
    return product.price.storeId.empty() && product.price.gold < 1 && product.price.shells < 1;
}

std::string BaseOfferGroup::GetMoneyPriceText() const {
    const auto metadata = DataFramework::Get<IAPHandler>()->GetProductMeta(product.id);
    return metadata ? ProductMetadataExtension::GetUserLocalizedPriceString(*metadata) : product.GetLocalizedPriceString();
}

std::string BaseOfferGroup::GetPriceText() const {
    const Price& price = product.price;
    if (!price.storeId.empty()) return Engine::Text::Escape(GetMoneyPriceText());
    if (price.gold > 0) return StringExtensions::AsGoldCoinString(price.gold, /*inFront=*/false);
    if (IsFree()) return Translate("pu_gift_free");
    return StringExtensions::AsAssetString(price.shells, "Shell", /*inFront=*/false);
}

// Shows the price on the button. If the player pays with money or gold, a label tells how much more the goods are worth.
void BaseOfferGroup::UpdateBuyButton() {
    const Price& price = product.price;
    const bool isForMoney = !price.storeId.empty(), isForGold = !isForMoney && price.gold > 0;
    buyButton->GetComponent<Engine::Image>()->SetSprite(Engine::Sprite::Find(isForGold ? "ui/button_yellow" : "ui/button_green"));
    priceText->SetFont(isForGold ? "YellowButton" : "GreenButton");
    priceText->SetText(GetPriceText());
    if (isForMoney) {
        SetBonusTags(bundle.CalculateOldPrice(), product.GetLocalizedPrice(), /*isGoldPrice=*/false);
    } else if (isForGold) {
        SetBonusTags(bundle.GetValueInGold(), price.gold, /*isGoldPrice=*/true);
    } else {
        HideBonusTags();
    }
}

OfferAppearance::BenefitLabelType BaseOfferGroup::GetLabelType() const {
    const auto labels = GetAppearance().GetParsedBenefitLabels();
    const auto index = static_cast<std::size_t>(GetStocked().index.GetValue());
    return index < labels.size() ? labels[index] : GetAppearance().GetParsedBenefitLabel();
}

void BaseOfferGroup::HideBonusTags() {
    for (const auto& label : benefitLabelObjects) label.labelObject->SetActive(false);
    bonusLabel = nullptr;
}

// Shows how much more the goods are worth than they cost now, if it is at least 10 %. oldPrice is what they would cost in the shop.
// The offer's configuration chooses the kind of label: "+50%", "2x", or the old price crossed out.
void BaseOfferGroup::SetBonusTags(double oldPrice, double currentPrice, bool isGoldPrice) {
    constexpr int minPercentage = 10;
    HideBonusTags();
    const int percentage = currentPrice > 0 ? Extension::RoundPercentage((oldPrice / currentPrice - 1) * 100) : 0;
    const BenefitLabelType type = GetLabelType();
    const auto label = std::ranges::find(benefitLabelObjects, type, &BenefitLabelObject::type);
    if (percentage < minPercentage || type == BenefitLabelType::None || label == benefitLabelObjects.end()) return;

    const auto getText = [&]() -> std::string {
        if (type == BenefitLabelType::BonusPercentage) return fmt::format("+{}%", percentage);
        if (type == BenefitLabelType::BonusValue) {
            const int times = static_cast<int>(std::nearbyint(percentage / 100.0)) + 1;
            return times > 1 ? fmt::format("{}x", times) : std::string();
        }
        if (isGoldPrice) return StringExtensions::AsGoldCoinString(std::lround(oldPrice), /*inFront=*/false);
        const std::string currentPriceText = GetMoneyPriceText();   // the old price gets the same format, for example "€4.99"
        return Engine::Text::Escape(CurrencyStringFormatter::AsFormattedPriceLike(oldPrice, currentPrice, currentPriceText));
    };
    const std::string text = getText();
    // The label stays hidden if there is no text for it, for example because the old price can't be formatted.
    if (text.find_first_not_of(' ') == std::string::npos) return;
    bonusLabel = &*label;
    label->text->SetText(text);
    label->labelObject->SetActive(true);
}

bool BaseOfferGroup::IsSoldOut() const {
    return GetStocked().stock.GetValue() < 1 && (sale.setting->GetBundles().GetCount() > 1 || sale.offer->keepWhenBought);
}

void BaseOfferGroup::UpdateStockView() {
    buyButton->SetInteractable(GetStocked().stock.GetValue() > 0);
    soldOutGO->SetActive(IsSoldOut());
    notSoldOutGO->SetActive(!IsSoldOut());
}

// Buys the bundle. If a new configuration has changed its goods or its price while the popup was open, this function only shows the
// changes, so that the player can look at them before they buy the bundle.
void BaseOfferGroup::OnBuyButtonClicked() {
    if (!sale.popup) return;
    if (GetStocked().stock.GetValue() < 1) return UpdateStockView();   // the player has bought the bundle on another device
    const auto newBundle = GetConfiguration().GetBundleById(bundle.id);
    const Product* newProduct = newBundle ? GetConfiguration().GetProductById(newBundle->productId) : nullptr;
    const auto getPrice = [](const Product& each) { return std::tie(each.price.storeId, each.price.gold, each.price.shells); };
    const bool hasChanged = newProduct && (newBundle->goods != bundle.goods || getPrice(*newProduct) != getPrice(product));
    // Pass copies, because SetContent() assigns to `sale` and `layouts`.
    if (hasChanged) return SetContent(Sale(sale), *newBundle, BundleLayouts(layouts));
    sale.popup->BuyBundle(bundle);   // shows an error if the product doesn't exist any more
}

}  // namespace Corvex::Offers
