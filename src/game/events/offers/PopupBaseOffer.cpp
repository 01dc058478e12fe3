#include "game/events/offers/PopupBaseOffer.h"

#include <algorithm>
#include <stdexcept>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/OfferAddressables.h"
#include "game/events/offers/IUpdatableContent.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/liveops/LiveOpsReports.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/IOfferSales.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::ItemReceivedReason;
using Assertions::Assert;
using CommandLibrary::Commands;
using Engine::SceneObject;
using Extension::DateTimeExtension;
using Offers::BaseOfferGroup;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupOfferWarning)

void PopupBaseOffer::Describe(Engine::Fields& fields) {
    PopupPurchaseBase::Describe(fields);
    LIST_FIELDS(fields, offerGroupAnchor, defaultComposition, headerText, messageText, timeLeftText, offerTimePanel);
}

// Called when the popup opens. Shows what the offer sells. An offer can have a special look, its "skin", with its own pictures, and
// sometimes with its own layout for the goods.
void PopupBaseOffer::UpdatePopup(const PopupData& newData) {
    PopupPurchaseBase::UpdatePopup(newData);
    data = Expect<OfferData>(newData);
    if (!data) throw std::runtime_error("The popup of an offer was opened without an offer");
    content = OfferAddressable::Get(*data->offer, data->offerSetting->GetAssignedSkin());   // null if the offer has no skin
    wasPurchased = false;
    StartOffer();   // the offer's time begins when the player first sees it
    ShowTexts();
    const bool hasSkin = content != nullptr;
    const auto& skinLayout = data->customSkinCompositionGO;   // null if the skin uses the default layout
    skinComposition = nullptr;
    if (hasSkin && skinLayout) skinComposition = skinLayout->GetComponent<Offers::BundleCustomSkinComposition>();
    RebuildView();
    if (hasSkin) LoadAddressableAssets();
}

// Starts the offer, unless it is already running. Then reports to analytics that the player has seen it.
void PopupBaseOffer::StartOffer() {
    const CorvexOffer& offer = *data->offer;
    OfferSetting& setting = *data->offerSetting;
    if (!setting.IsActive(offer)) {
        Assert::IsTrue(setting.IsAvailable(), offer.id + " is shown before it is available");
        setting.Activate(offer, data->reason, "NewOffer");
        GetPlayer().GetSettings().GetSegmentation().UpdateActivatedOffer(offer.id);   // other offers can depend on this one
    }
    endPurchaseTime = Extension::Int64Extension::ToValidDateTime(setting.GetEndTimestamp(offer), /*asLocal=*/false);
    setting.UpdatePopupCooldown(offer, data->reason);   // starts the pause before the popup can open by itself again
    UpdatableContents<CorvexOffer>::RefreshAll();   // shows the offer's button on the map
    DataFramework::Get<AnalyticsDataDispatcher>()->FireTriggerConfigurableSeen(
        LiveOpsReports::Describe(offer, setting, data->reason));
}

// Not every kind of offer has all of these texts.
void PopupBaseOffer::ShowTexts() {
    const OfferAppearance appearance = data->offer->appearance.value_or(OfferAppearance());
    const std::string headerKey = appearance.headerLocTag.empty() ? GetDefaultHeader() : appearance.headerLocTag;
    if (headerText) headerText->SetText(headerKey.empty() ? std::string() : Translate(headerKey));
    if (messageText) messageText->SetText(appearance.messageLocTag.empty() ? std::string() : Translate(appearance.messageLocTag));
    const bool endsWithPopup = data->offer->oneTimeOffer;   // see ClosePopup(); the player can't use the time that is left
    if (offerTimePanel) offerTimePanel->SetActive(endPurchaseTime && !endsWithPopup);
}

void PopupBaseOffer::OnUpdate() {
    PopupPurchaseBase::OnUpdate();
    if (!timeLeftText || !endPurchaseTime) return;
    const auto left = *endPurchaseTime - Engine::Clock::GetUtc();
    if (left.count() <= 0) return timeLeftText->SetText(Translate("clubchest_eventEnded"));
    const std::string timeLeft = DateTimeExtension::AsRemainingTimeString(left, /*includeSeconds=*/true);
    timeLeftText->SetText(Translate("events_timeLeft", timeLeft));
}

// Creates a view for each bundle that the offer sells. The "composition" contains the template of these views, and the layouts for
// the goods in them. Throws if a bundle is missing from the configuration. In that case, the popup doesn't open.
void PopupBaseOffer::RebuildView() {
    ClearOfferGroups();
    const bool hasOwnComposition = skinComposition && skinComposition->GetGroup();
    const auto& composition = hasOwnComposition ? skinComposition : GetDefaultComposition();
    const BaseOfferGroup::Sale sale = {this, data->offer, data->offerSetting, content};
    for (const auto [id, stocked] : data->offerSetting->GetBundles()) {
        const auto bundle = GetConfiguration().GetBundleById(id);
        if (!bundle) throw std::runtime_error("The offer " + data->offer->id + " sells an unknown bundle " + id);
        auto& group = dynamic_cast<BaseOfferGroup&>(SceneObject::Instantiate(composition->GetGroup(), offerGroupAnchor.Get()));
        offerGroups.emplace_back(&group);
        group.SetContent(sale, *bundle, composition->GetLayouts());
    }
}

void PopupBaseOffer::ClearOfferGroups() {
    for (const auto& group : std::exchange(offerGroups, {})) {
        if (group) group->GetObject().DestroyImmediately();
    }
}

Engine::Handle<BaseOfferGroup> PopupBaseOffer::FindGroup(const std::string& bundleId) const {
    const auto found =
        std::ranges::find_if(offerGroups, [&](const auto& group) { return group && group->GetBundle().id == bundleId; });
    return found == offerGroups.end() ? nullptr : *found;
}

// An offer can also end before its time is up, for example when a late payment for its last bundle arrives.
bool PopupBaseOffer::IsOver() const { return PopupPurchaseBase::IsOver() || !data->offerSetting->IsActive(*data->offer); }

// --- Buying a bundle

ItemReceivedReason PopupBaseOffer::GetPurchaseReason() const { return ItemReceivedReason::OfferPurchase; }

// Orders the bundle from the phone's store. The payment may arrive much later, so the order has to say which offer it belongs to.
void PopupBaseOffer::BuyForMoney(const std::string& bundleId, const std::vector<std::string>& bonusBundleIds) {
    const CorvexOffer& offer = *data->offer;
    BuyFromStore(bundleId, {.bonusBundleIds = bonusBundleIds,
                            .placement = Engine::ToName(data->reason),
                            .offerId = offer.numericId,
                            .offerVariantId = offer.variantId,
                            .goldFactor = data->offerSetting->GetGoldFactor(),   // multiplies the gold if this is a piggy bank
                            .offerType = offer.type.value_or(OfferType::Standard)});
}

// Called when the player has bought a bundle of the offer. `storeProduct` is null if they haven't paid with money, but with gold or
// shells (the currency of the Lantern Festival), or if the bundle was free.
void PopupBaseOffer::HandlePurchaseSuccess(const IStore::Product* storeProduct, const PurchaseResult& result) {
    const CorvexOffer& offer = *data->offer;
    OfferSetting& setting = *data->offerSetting;
    // Subtract the bundle from the offer's stock. IAPHandler does that if the player pays with money, because a payment can also
    // arrive when this popup is closed.
    const bool isPaidWithMoney = storeProduct != nullptr;
    if (!isPaidWithMoney) DataFramework::Get<IOfferSales>()->CountPurchase(offer.numericId, offer.variantId, result.bundle);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireOfferBought(
        LiveOpsReports::DescribePurchase(offer, setting, result.bundle, data->reason, result.transactionId));
    if (data->onBoughtAction) data->onBoughtAction(/*isOver=*/offer.oneTimeOffer || setting.IsSoldOut());
    wasPurchased = true;   // from now on, the player can close the popup without a warning that the offer won't come back
    PopupPurchaseBase::HandlePurchaseSuccess(storeProduct, result);   // takes the gold or shells, and grants the goods
    Commands::RunOn(ShowPurchase(result.bundle), *this);
}

// --- Closing the popup

// Some offers never come back after their popup was closed. The player gets a warning first.
void PopupBaseOffer::ClosePopup() {
    if (!data->offer->oneTimeOffer || wasPurchased || IsOver()) return Close();
    OfferWarningData warning;
    warning.content = content;
    warning.giveUpOffer = [self = Engine::Handle(this)] {
        if (!self) return;
        self->data->offerSetting->DeactivateIfPossible(*self->data->offer, /*force=*/true, Placements::MenuOnetime,
                                                       ItemEndReason::OneTimeClosed);
        self->Close();
    };
    PopupManager::GetInstance().ShowPopup<PopupOfferWarning>(OpenFlags::None, warning);
}

CommandLibrary::CommandEnumerator PopupBaseOffer::ShowGift(GiftData gift, Engine::Handle<PopupBase> finished) {
    GiftEffectData giftEffect;
    giftEffect.gift = std::move(gift);
    giftEffect.onSeen = [finished] {
        if (finished) finished->Close();
    };
    co_yield PopupManager::GetInstance().ShowPopupAndWait<GiftEffect>(giftEffect);
}

void PopupOfferWarning::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, offerWarningImage, backButton, leaveButton);
}

void PopupOfferWarning::OnCreate() {
    PopupBase::OnCreate();
    backButton->clicked.Add(this, &PopupOfferWarning::OnCloseButton);
    leaveButton->clicked.Add(this, &PopupOfferWarning::CloseOffer);
    onBackButton = [this] { OnCloseButton(); };   // the phone's back button
}

// This popup warns players before they close an offer that never comes back.
void PopupOfferWarning::UpdatePopup(const PopupData& newData) {
    PopupBase::UpdatePopup(newData);
    data = Expect<OfferWarningData>(newData);
    if (!data) data = std::make_shared<OfferWarningData>();
    const auto art = std::dynamic_pointer_cast<const OfferAddressable>(data->content);
    if (art) ShowSkinPicture(offerWarningImage, art->GetOfferWarningSkinAddress());
}

void PopupOfferWarning::CloseOffer() {
    // Close the offer's popup first. Otherwise the background would become bright for a moment.
    if (data->giveUpOffer) data->giveUpOffer();
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
