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

void BaseOfferGroup::BenefitLabelObject::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, type, labelObject, text); }

void BaseOfferGroup::Describe(Engine::Fields& fields) {
    BundleGroup::Describe(fields);
    LIST_FIELDS(fields, benefitLabelObjects, buyButton, priceText, notSoldOutGO, soldOutGO);
}

void BaseOfferGroup::OnCreate() {
    BundleGroup::OnCreate();
    buyButton->clicked.Add(this, &BaseOfferGroup::OnBuyButtonClicked);
}

// Shows one of the bundles that an offer sells.
void BaseOfferGroup::SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) {
    sale = newSale;
    const Product* newProduct = GetConfiguration().GetProductById(newBundle.productId);
    product = newProduct ? *newProduct : Product();   // if the product is unknown, a tap on the button shows an error
    purchaseGuard.OnPriceShown();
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

// Shows the price on the button. If the player pays with money or gold, a label tells how much less that is than in the shop.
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

// Shows a label that tells how much the player saves, if that is at least 10 %. `shopPrice` is the price of the same goods in the
// shop. The offer's configuration chooses what the label says: "+50%", "2x", or the price in the shop, crossed out.
void BaseOfferGroup::SetBonusTags(double shopPrice, double offerPrice, bool isGoldPrice) {
    constexpr int minPercentage = 10;
    HideBonusTags();
    const int percentage = offerPrice > 0 ? Extension::RoundPercentage((shopPrice / offerPrice - 1) * 100) : 0;
    const BenefitLabelType type = GetLabelType();
    const auto label = std::ranges::find(benefitLabelObjects, type, &BenefitLabelObject::type);
    const bool hasLabel = type != BenefitLabelType::None && label != benefitLabelObjects.end();   // not every offer has one
    if (percentage < minPercentage || !hasLabel) return;

    std::string text;
    if (type == BenefitLabelType::BonusPercentage) {
        text = fmt::format("+{}%", percentage);
    } else if (type == BenefitLabelType::BonusValue) {
        const int times = static_cast<int>(std::nearbyint(percentage / 100.0)) + 1;   // 90 % more is about "2x"
        if (times > 1) text = fmt::format("{}x", times);
    } else {
        text = GetShopPriceText(shopPrice, offerPrice, isGoldPrice);
    }
    if (text.empty()) return;   // the goods are worth too little for "2x"
    bonusLabel = &*label;
    label->text->SetText(text);
    label->labelObject->SetActive(true);
}

// Returns the price that the goods have in the shop, in the same format as the offer's price, for example "€4.99".
std::string BaseOfferGroup::GetShopPriceText(double shopPrice, double offerPrice, bool isGoldPrice) const {
    if (isGoldPrice) return StringExtensions::AsGoldCoinString(std::lround(shopPrice), /*inFront=*/false);
    const std::string offerPriceText = GetMoneyPriceText();
    return Engine::Text::Escape(CurrencyStringFormatter::AsFormattedPriceLike(shopPrice, offerPrice, offerPriceText));
}

bool BaseOfferGroup::IsSoldOut() const {
    return GetStocked().stock.GetValue() < 1 && (sale.setting->GetBundles().GetCount() > 1 || sale.offer->keepWhenBought);
}

void BaseOfferGroup::UpdateStockView() {
    buyButton->SetInteractable(GetStocked().stock.GetValue() > 0);
    soldOutGO->SetActive(IsSoldOut());
    notSoldOutGO->SetActive(!IsSoldOut());
}

// Called when the player taps the button with the price of a bundle. If the game has downloaded other goods or another price since
// the popup opened, shows these first. The player can then tap the button again to buy the bundle.
void BaseOfferGroup::OnBuyButtonClicked() {
    if (!sale.popup) return;   // the offer's popup handles the purchase, but it no longer exists
    if (!IsFree() && !purchaseGuard.HasPlayerSeenPrice()) return;   // the tap was probably meant for something else
    if (GetStocked().stock.GetValue() < 1) return UpdateStockView();   // the player has bought the bundle on another device
    if (const auto changedBundle = FindChangedBundle()) {
        // Pass copies, because SetContent() assigns to `sale` and `layouts`.
        return SetContent(Sale(sale), *changedBundle, BundleLayouts(layouts));
    }
    sale.popup->BuyBundle(bundle);   // shows an error if the bundle's product no longer exists
}

// The game can download new goods and prices while the player looks at a bundle. Returns the new version of the bundle, or nothing
// if it hasn't changed or no longer exists.
std::optional<Bundle> BaseOfferGroup::FindChangedBundle() const {
    const auto newBundle = GetConfiguration().GetBundleById(bundle.id);
    const Product* newProduct = newBundle ? GetConfiguration().GetProductById(newBundle->productId) : nullptr;
    if (!newProduct) return {};   // the bundle no longer exists, because even a free one has a product
    const auto getPrice = [](const Product& each) { return std::tie(each.price.storeId, each.price.gold, each.price.shells); };
    const bool hasChanged = newBundle->goods != bundle.goods || getPrice(*newProduct) != getPrice(product);
    return hasChanged ? newBundle : std::nullopt;
}

}  // namespace Corvex::Offers
