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

// Each offer can have its own font styles. These parts of its skin contain them.
constexpr Part amountStyle = Part::OfferTextFaceAddressSet1;   // also for times and prices
constexpr Part headerStyle = Part::OfferTextFaceAddressSet2;
constexpr Part stockStyle = Part::OfferTextFaceAddressSet3;

std::string GetPartAddress(const Addressable& content, Part part) {
    const auto offer = std::dynamic_pointer_cast<const ImmediateOfferAddressable>(content);
    return offer ? offer->GetPartAddress(part) : std::string();
}

std::string TranslateTag(const std::string& key) { return key.empty() ? key : Translate(key); }

}  // namespace

// --- ImmediateBundleItem

void ImmediateBundleItem::Describe(Engine::Fields& fields) {
    GenericBundleItem::Describe(fields);
    LIST_FIELDS(fields, stockText, bgImage, badgeImage, productPlus, tagTextField);
}

void ImmediateBundleItem::UpdateItem(const Engine::SpriteRef& icon, const std::string& amountText, const Addressable& content) {
    GenericBundleItem::UpdateItem(icon, "", content);
    stockText->Set(GetPartAddress(content, amountStyle), amountText);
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
    LIST_FIELDS(fields, offerHeader, stockText, endTime, stockGO, endTimeGO, priceGO, activateButton, panelImage, panelTimer);
    fields("priceTextVariant", priceAboveButton);
}

void ImmediateOfferGroup::OnCreate() {
    BaseOfferGroup::OnCreate();
    activateButton->clicked.Add(this, &ImmediateOfferGroup::OnActivatePressed);
}

std::string ImmediateOfferGroup::GetAddress(Part part) const { return GetPartAddress(sale.content, part); }

// Shows what an offer sells to a player who has run out of moves in a level, and how long the offer lasts.
void ImmediateOfferGroup::SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) {
    BaseOfferGroup::SetContent(newSale, newBundle, newLayouts);
    endDate = FindEndDate();
    endTimeGO->SetActive(GetAppearance().showEndTimer && endDate);
    endTime->Set(GetAddress(amountStyle), "");   // OnUpdate() writes the time
    offerHeader->Set(GetAddress(headerStyle), TranslateTag(GetAppearance().headerLocTag));
}

// Returns when the player can no longer buy the bundle, or nothing if the offer never ends. Some offers sell the city pass, a timed
// event. They end with it at the latest.
std::optional<Engine::UtcTime> ImmediateOfferGroup::FindEndDate() const {
    const auto offerEnd = Extension::Int64Extension::ToValidDateTime(sale.setting->GetEndTimestamp(*sale.offer), /*asLocal=*/false);
    if (!SellsPass()) return offerEnd;
    const auto passEnd = Engine::Clock::GetUtc() + BattlePassManager::GetInstance()->GetRemainTimeSpan();
    return std::min(offerEnd.value_or(passEnd), passEnd);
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

// Shows the goods that the offer sells, with plus signs between them.
void ImmediateOfferGroup::UpdateProductItems() {
    BaseOfferGroup::UpdateProductItems();   // creates an item for each good
    const auto items = GetComponentsInChildren<ImmediateBundleItem>(/*withInactive=*/true);
    for (std::size_t i = 1; i < items.size(); ++i) items[i]->ShowPlus(*items[i - 1], sale.content);
    if (SellsPass()) {   // offers for the city pass have a plainer look, without backgrounds and without a badge
        for (const auto& item : items) item->HideBackground();
        return;
    }
    const std::string badge = TranslateTag(GetAppearance().badgeLocTag);
    if (badge.empty() || items.empty()) return;
    // The badge marks what the player needs most to continue the level. That is the first good, or the second one after gold.
    const bool isGoldFirst = items.size() > 1 && bundle.GetGold() > 0;
    items[isGoldFirst ? 1 : 0]->MarkAsPrimary(badge, sale.content);
}

// Shows the button with which the player buys the goods, and their price. Some offers show the price above the button instead.
// Offers for the city pass have another button, which opens the popup that sells the pass.
void ImmediateOfferGroup::UpdateBuyButton() {
    BaseOfferGroup::UpdateBuyButton();   // writes the price on the button
    const bool isPriceAboveButton = GetAppearance().showPriceAboveButton;
    priceGO->SetActive(isPriceAboveButton);
    priceAboveButton->Set(GetAddress(amountStyle), GetPriceText());
    if (isPriceAboveButton) priceText->SetText(Translate("offers_buy"));   // the button says "Buy" instead of the price
    buyButton->GetObject().SetActive(!SellsPass());
    activateButton->GetObject().SetActive(SellsPass());
}

// Shows how often the player can still buy the bundle. The offer's configuration contains the text for that (`messageLocTag`).
void ImmediateOfferGroup::UpdateStockView() {
    BaseOfferGroup::UpdateStockView();
    const OfferAppearance appearance = GetAppearance();
    const bool canBuySeveralTimes = sale.setting->GetShowStock();
    stockGO->SetActive(appearance.showStockCount && canBuySeveralTimes);
    const StockedBundleSetting& stocked = GetStocked();
    const std::string& textKey = appearance.messageLocTag;
    std::string text;
    if (!textKey.empty()) text = Translate(textKey, stocked.stock.GetValue(), stocked.totalStock.GetValue());
    stockText->Set(GetAddress(stockStyle), text);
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

// Called when a player who has no moves left in a level taps the button of an offer for the city pass. Opens the popup that sells
// the pass. With it, they also get a shuffle of the tiles, so that they can continue the level.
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
