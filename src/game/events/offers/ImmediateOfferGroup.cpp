#include "game/events/offers/ImmediateOfferGroup.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/events/offers/PopUpImmediateOffer.h"
#include "game/events/pass/PopupBattlePassTicketPurchase.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Offers {

using Extension::DateTimeExtension;
using Part = ImmediateOfferAddressable::Part;

REGISTER_COMPONENT(ImmediateBundleItem)
REGISTER_COMPONENT(ImmediateOfferGroup)

namespace {

std::string GetPartAddress(const Addressable& content, Part part) {
    const auto offer = std::dynamic_pointer_cast<const ImmediateOfferAddressable>(content);
    return offer ? offer->GetPartAddress(part) : std::string();
}

std::string TranslateTag(const std::string& key) { return key.empty() ? key : Translate(key); }

}  // namespace

// --- ImmediateBundleItem

void ImmediateBundleItem::Describe(Engine::Fields& fields) {
    GenericBundleItem::Describe(fields);
    AUTHORED(fields, stockText, bgImage, badgeImage, productPlus, tagTextField);
}

void ImmediateBundleItem::UpdateItem(const Engine::SpriteRef& icon, const std::string& amountText, const Addressable& content) {
    GenericBundleItem::UpdateItem(icon, "", content);
    stockText->Set(GetPartAddress(content, Part::OfferTextFaceAddressSet1), amountText);   // uses the skin's style for amounts
    ShowSkinPicture(bgImage, GetPartAddress(content, Part::OfferItemBG));
}

// Shows a plus sign in the middle between this item and the previous one, if they are in the same row.
void ImmediateBundleItem::ShowPlus(const ImmediateBundleItem& previous, const Addressable& content) {
    const Engine::Vector3 position = GetTransform().GetPosition(), previousPosition = previous.GetTransform().GetPosition();
    const bool isInNewRow = position.x <= previousPosition.x;
    if (isInNewRow) return;
    productPlus->GetTransform().SetPosition({(previousPosition.x + position.x) / 2, previousPosition.y, position.z});
    productPlus->GetObject().SetActive(true);
    ShowSkinPicture(productPlus, GetPartAddress(content, Part::OfferPanelPlus));
}

void ImmediateBundleItem::MarkAsPrimary(const std::string& badge, const Addressable& content) {
    badgeImage->GetObject().SetActive(true);
    tagTextField->SetText(badge);
    ShowSkinPicture(badgeImage, GetPartAddress(content, Part::OfferItemBadge));
}

// --- ImmediateOfferGroup

void ImmediateOfferGroup::Describe(Engine::Fields& fields) {
    BaseOfferGroup::Describe(fields);
    AUTHORED(fields, offerHeader, stockText, endTime, stockGO, endTimeGO, priceGO, activateButton, panelImage, panelTimer);
    fields("priceTextVariant", priceAboveButton);
}

void ImmediateOfferGroup::OnCreate() {
    BaseOfferGroup::OnCreate();
    activateButton->clicked.Add(this, &ImmediateOfferGroup::OnActivatePressed);
}

std::string ImmediateOfferGroup::GetAddress(Part part) const { return GetPartAddress(sale.content, part); }

// Shows a bundle of the offer, and until when the player can buy it. The offer's skin has a font style ("text face") for each text.
void ImmediateOfferGroup::SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) {
    BaseOfferGroup::SetContent(newSale, newBundle, newLayouts);
    endDate = Extension::Int64Extension::ToValidDateTime(sale.setting->GetEndTimestamp(*sale.offer), /*asLocal=*/false);
    if (SellsPass()) {   // the city pass may end before the offer does
        const auto passEnd = Engine::Clock::GetUtc() + BattlePassManager::GetInstance()->GetRemainTimeSpan();
        endDate = std::min(endDate.value_or(passEnd), passEnd);
    }
    endTimeGO->SetActive(GetAppearance().showEndTimer && endDate);
    endTime->Set(GetAddress(Part::OfferTextFaceAddressSet1), "");   // OnUpdate() writes the time
    offerHeader->Set(GetAddress(Part::OfferTextFaceAddressSet2), TranslateTag(GetAppearance().headerLocTag));
}

// Puts the shuffle first, because players who have run out of moves need it most.
std::vector<GoodType> ImmediateOfferGroup::ListGoods() const {
    auto goods = BaseOfferGroup::ListGoods();
    std::ranges::stable_partition(goods, [](GoodType type) { return type == GoodType::PowerUpShuffle; });
    return goods;
}

std::vector<BundleGroup::ExtraGood> ImmediateOfferGroup::GetExtraItems() const {
    if (!SellsPass() || !sale.offer->showVIPTicket) return {};
    return {{GoodAssets::GetIcon(GoodType::BattlePassTicket), ""}};
}

// Shows what is in the bundle, with plus signs between the items. The first item after the gold is what the player needs most, so
// it gets a badge. Offers for the city pass have neither a badge nor backgrounds behind the items.
void ImmediateOfferGroup::UpdateProductItems() {
    BaseOfferGroup::UpdateProductItems();
    const auto items = GetComponentsInChildren<ImmediateBundleItem>(/*withInactive=*/true);
    for (std::size_t i = 1; i < items.size(); ++i) items[i]->ShowPlus(*items[i - 1], sale.content);
    if (SellsPass()) {
        for (const auto& item : items) item->HideBackground();
        return;
    }
    const std::string badge = TranslateTag(GetAppearance().badgeLocTag);
    if (badge.empty() || items.empty()) return;
    const bool isGoldFirst = items.size() > 1 && bundle.GetGold() > 0;
    items[isGoldFirst ? 1 : 0]->MarkAsPrimary(badge, sale.content);
}

// Some offers show the price above the button, which then says "Buy". Offers for the city pass have a different button.
void ImmediateOfferGroup::UpdateBuyButton() {
    BaseOfferGroup::UpdateBuyButton();   // writes the price on the button
    const bool isPriceAboveButton = GetAppearance().showPriceAboveButton;
    priceGO->SetActive(isPriceAboveButton);
    const auto& buttonText = priceText;   // usually shows the price
    const std::string fontStyle = GetAddress(Part::OfferTextFaceAddressSet1);   // each offer's skin has its own style for prices
    priceAboveButton->Set(fontStyle, GetPriceText());
    if (isPriceAboveButton) buttonText->SetText(Translate("offers_buy"));
    buyButton->GetObject().SetActive(!SellsPass());
    activateButton->GetObject().SetActive(SellsPass());
}

// Shows how often the player can still buy the bundle. The offer's skin contains the font style of this text.
void ImmediateOfferGroup::UpdateStockView() {
    BaseOfferGroup::UpdateStockView();
    const OfferAppearance appearance = GetAppearance();
    stockGO->SetActive(appearance.showStockCount && sale.setting->GetShowStock());
    const StockedBundleSetting& stocked = GetStocked();
    const std::string& textKey = appearance.messageLocTag;
    std::string text;
    if (!textKey.empty()) text = Translate(textKey, stocked.stock.GetValue(), stocked.totalStock.GetValue());
    const std::string fontStyleAddress = GetAddress(Part::OfferTextFaceAddressSet3);
    stockText->Set(fontStyleAddress, text);
}

void ImmediateOfferGroup::UpdateAddressableAssets() {
    ShowSkinPicture(panelImage, GetAddress(Part::OfferPanel));
    ShowSkinPicture(panelTimer, GetAddress(Part::OfferPanelTimer));
}

void ImmediateOfferGroup::OnUpdate() {
    if (!endDate) return;
    if (DateTimeExtension::IsRemainingTimeElapsed(*endDate)) return GetObject().SetActive(false);
    endTime->SetText(DateTimeExtension::AsRemainingTimeString(*endDate - Engine::Clock::GetUtc(), /*includeSeconds=*/true));
}

// Opens the popup that sells the city pass. A shuffle comes with the pass, so that the player can continue the level.
void ImmediateOfferGroup::OnActivatePressed() {
    Zuzivaz::BattlePassTicketPurchasePopupData data;
    data.placement = Zuzivaz::BattlePassTicketPurchasePopupData::Placement::InGame;
    data.endTime = endDate;
    data.offeredBundleId = GetBundle().id;
    data.onPurchase = [popup = sale.popup] {
        if (const auto offer = dynamic_cast<Zuzivaz::PopUpImmediateOffer*>(popup.Get())) offer->OnPassBought();
    };
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupBattlePassTicketPurchase>(Popup::OpenFlags::None, data);
}

}  // namespace Corvex::Offers
