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
    stockText->Set(GetPartAddress(content, Part::OfferTextFaceAddressSet1), amountText);
    ShowSkinPicture(bgImage, GetPartAddress(content, Part::OfferItemBG));
}

void ImmediateBundleItem::ShowPlus(const ImmediateBundleItem& previous, const Addressable& content) {
    const Engine::Vector3 place = GetTransform().GetPosition(), placeBefore = previous.GetTransform().GetPosition();
    const bool isInNewRow = place.x <= placeBefore.x;
    if (isInNewRow) return;
    productPlus->GetTransform().SetPosition({(placeBefore.x + place.x) / 2, placeBefore.y, place.z});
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
    AUTHORED(fields, offerHeader, stockText, endTime, priceTextVariant, stockGO, endTimeGO, priceGO, activateButton, panelImage,
             panelTimer);
}

void ImmediateOfferGroup::OnCreate() {
    BaseOfferGroup::OnCreate();
    activateButton->clicked.Add(this, &ImmediateOfferGroup::OnActivatePressed);
}

std::string ImmediateOfferGroup::GetAddress(Part part) const { return GetPartAddress(sale.content, part); }

void ImmediateOfferGroup::SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) {
    BaseOfferGroup::SetContent(newSale, newBundle, newLayouts);
    objectiveDate = Extension::Int64Extension::ToValidDateTime(sale.setting->GetEndTimestamp(*sale.offer), false);
    if (SellsPass()) {   // the city pass may end before the offer does
        const auto passEnd = Engine::Clock::GetUtc() + BattlePassManager::GetInstance()->GetRemainTimeSpan();
        objectiveDate = std::min(objectiveDate.value_or(passEnd), passEnd);
    }
    endTimeGO->SetActive(GetAppearance().showEndTimer && objectiveDate);
    endTime->Set(GetAddress(Part::OfferTextFaceAddressSet1), "");
    offerHeader->Set(GetAddress(Part::OfferTextFaceAddressSet2), TranslateTag(GetAppearance().headerLocTag));
}

std::vector<GoodType> ImmediateOfferGroup::ListGoods() const {
    auto goods = BaseOfferGroup::ListGoods();
    std::ranges::stable_partition(goods, [](GoodType type) { return type == GoodType::PowerUpShuffle; });
    return goods;
}

std::vector<BundleGroup::ExtraGood> ImmediateOfferGroup::GetExtraItems() const {
    if (!SellsPass() || !sale.offer->showVIPTicket) return {};
    return {{GoodAssets::GetIcon(GoodType::BattlePassTicket), ""}};
}

void ImmediateOfferGroup::UpdateProductItems() {
    BaseOfferGroup::UpdateProductItems();
    const auto items = GetComponentsInChildren<ImmediateBundleItem>(true);
    for (std::size_t i = 1; i < items.size(); ++i) items[i]->ShowPlus(*items[i - 1], sale.content);
    if (SellsPass()) {
        for (const auto& item : items) item->HideBackground();
        return;
    }
    const std::string badge = TranslateTag(GetAppearance().badgeLocTag);
    if (badge.empty() || items.empty()) return;
    const bool isBehindGold = items.size() > 1 && bundle.GetGoldValue(goldFactor) > 0;
    items[isBehindGold]->MarkAsPrimary(badge, sale.content);
}

void ImmediateOfferGroup::UpdateBuyButton() {
    BaseOfferGroup::UpdateBuyButton();
    const bool isAbove = GetAppearance().showPriceAboveButton;
    priceGO->SetActive(isAbove);
    priceTextVariant->Set(GetAddress(Part::OfferTextFaceAddressSet1), priceText->GetText());
    if (isAbove) priceText->SetText(Translate("offers_buy"));
    buyButton->GetObject().SetActive(!SellsPass());
    activateButton->GetObject().SetActive(SellsPass());
}

void ImmediateOfferGroup::UpdateStockView() {
    BaseOfferGroup::UpdateStockView();
    const OfferAppearance appearance = GetAppearance();
    stockGO->SetActive(appearance.showStockCount && sale.setting->GetShowStock());
    const StockedBundleSetting& stocked = GetStocked();
    stockText->Set(GetAddress(Part::OfferTextFaceAddressSet3),
                   appearance.messageLocTag.empty()
                       ? std::string()
                       : Translate(appearance.messageLocTag, stocked.stock.GetValue(), stocked.totalStock.GetValue()));
}

void ImmediateOfferGroup::UpdateAddressableAssets() {
    ShowSkinPicture(panelImage, GetAddress(Part::OfferPanel));
    ShowSkinPicture(panelTimer, GetAddress(Part::OfferPanelTimer));
}

void ImmediateOfferGroup::OnUpdate() {
    if (!objectiveDate) return;
    if (DateTimeExtension::IsRemainingTimeElapsed(*objectiveDate)) return GetObject().SetActive(false);
    endTime->SetText(DateTimeExtension::AsRemainingTimeString(*objectiveDate - Engine::Clock::GetUtc(), true));
}

// Opens the popup that sells the city pass. A shuffle comes with the pass, so that the player can continue the level.
void ImmediateOfferGroup::OnActivatePressed() {
    Zuzivaz::BattlePassTicketPurchasePopupData data;
    data.placement = Zuzivaz::BattlePassTicketPurchasePopupData::Placement::InGame;
    data.endTime = objectiveDate;
    data.offeredBundleId = GetBundle().id;
    data.onPurchase = [popup = sale.popup] {
        if (const auto offer = dynamic_cast<Zuzivaz::PopUpImmediateOffer*>(popup.Get())) offer->OnPassBought();
    };
    Popup::PopupManager::GetInstance().ShowPU<Zuzivaz::PopupBattlePassTicketPurchase>(Popup::OpenFlags::None, data);
}

}  // namespace Corvex::Offers
