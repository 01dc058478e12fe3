#include "game/events/OffersManager.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/AddressableManager.h"
#include "game/content/OfferAddressables.h"
#include "game/events/BattlePassManager.h"
#include "game/events/TriggerManager.h"
#include "game/events/offers/IUpdatableContent.h"
#include "game/events/offers/PopUpImmediateOffer.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Zuzivaz::ImmediateOfferData;
using Zuzivaz::OfferData;

namespace {

class OffersCache : public AddressableCache {
protected:
    Addressable GetAddressable(const CorvexConfigurable& item) const override {
        return OfferAddressable::Get(static_cast<const CorvexOffer&>(item));
    }
    // Returns the art of all skins, because any of them may be chosen.
    Addressables GetAllAddressable(const CorvexConfigurable& item) const override {
        const auto& offer = static_cast<const CorvexOffer&>(item);
        Addressables all;
        for (const std::string& skin : offer.appearance.value_or(OfferAppearance()).skins) {
            all.push_back(OfferAddressable::Get(offer, skin));
        }
        return all;
    }
};

OffersSetting& GetSettings() { return GetPlayer().GetSettings().GetOffers(); }

std::string_view GetPopupName(const CorvexOffer& offer) {
    switch (offer.type.value_or(OfferType::Standard)) {
        case OfferType::Ladder: return "PopupLadderOffer";
        case OfferType::PageLadder: return "PopupPageLadderOffer";
        default: return "PopupStandardOffer";
    }
}

// Popups open one after another, so some time can pass before an offer has its turn. Returns true if the offer is still running, or
// can still start.
bool IsStillOffered(const CorvexOffer& offer, const OfferSetting& setting) {
    if (!offer.IsValid()) return false;   // a new configuration can lack a bundle of a running offer
    if (setting.IsRunning()) return setting.IsActive(offer);
    return setting.IsAvailable() && offer.IsInsideDateRange();
}

// Opens the popup of an offer, and waits until the player has finished with it. If they buy something, another popup can follow.
// Then that one calls data->onClose() at the end.
CommandEnumerator ShowAndWait(std::string_view name, Zuzivaz::PopupData data) {
    const auto hasEnded = std::make_shared<bool>(false);
    data->onClose = [hasEnded, originalOnClose = data->onClose] {
        *hasEnded = true;
        if (originalOnClose) originalOnClose();
    };
    const bool hasOpened = co_yield DataFramework::Get<TriggerManager>()->OpenPopup(name, data);
    if (!hasOpened) co_return;   // the player is busy
    // Also ends when no popup is open any more. So the game goes on even if no popup calls onClose().
    co_yield Commands::WaitWhile([hasEnded] { return !*hasEnded && PopupManager::GetInstance().HasOpenPopup(); });
}

// A ladder is an offer that sells one bundle after another. Called when the player has bought all of them. Gives them a reward for
// that, and returns the reward.
std::optional<Bundle> GrantLadderReward(const std::string& bundleId) {
    using namespace AnalyticsDataDispatching;
    constexpr auto reason = ItemReceivedReason::LadderOfferComplete;
    constexpr auto group = ItemReceivedReasonGroup::LadderOffer;
    const auto configured = GetConfiguration().GetBundleById(bundleId);
    if (!configured) return {};
    Bundle reward = configured->CopyWithoutRandomizer();   // always the goods in the configuration, never random ones
    GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::Bonus, reason, group}, &reward);   // gives them to the player
    return reward;
}

// Loads the template for an offer with its own layout, and passes the new object to onLoaded(). Does nothing if the template
// doesn't exist or can't be loaded.
CommandDelegate LoadComposition(std::string address, std::function<void(Engine::SceneObject& composition)> onLoaded) {
    const auto content = DataFramework::Get<AddressableManager>();
    if (!content->HasKey(address)) return Commands::None();
    return Commands::WaitForCall([=](Commands::Done done) {
        const auto useComposition = [onLoaded, done](Engine::SceneObject& composition) {
            onLoaded(composition);
            done();
        };
        content->LoadAddressableAsset<Engine::SceneObject>(address, useComposition, /*errorCallback=*/done);
    });
}

}  // namespace

OffersManager::OffersManager(int maxItems, TriggerManager& triggersManager)
    : BaseEventsManager(maxItems, triggersManager, std::make_unique<OffersCache>()) {}

// --- Records and states

bool OffersManager::HasItems() const { return GetPlayer().IsInitialized() && !GetAllItems().empty(); }
const std::vector<CorvexOffer>& OffersManager::GetAllItems() const { return GetConfiguration().offers; }

// When the offer becomes available, assigns a skin that it keeps until it ends.
OfferSetting& OffersManager::FindOrCreateSetting(const CorvexOffer& offer) {
    OfferSetting& setting = GetSettings().GetState(offer);
    if (setting.IsAvailable() && setting.GetAssignedSkin().empty()) setting.AssignSkin(offer);
    return setting;
}
bool OffersManager::HasSetting(const CorvexOffer& offer) const { return GetSettings().Has(offer); }
Addressable OffersManager::GetAddressable(const CorvexOffer& offer) const {
    return OfferAddressable::Get(offer, HasSetting(offer) ? GetSettings()[offer].GetAssignedSkin() : "");
}

// Adds the running offers whose buttons can be on the map. Skips offers for players who run out of moves, because these appear in
// levels.
void OffersManager::FillActive(Items& items) {
    for (const CorvexOffer& offer : GetAllItems()) {
        if (std::ssize(items) >= GetMaxItems()) return;
        if (!offer.IsForOutOfMoves() && GetSetting(offer).IsActive(offer) && offer.IsValid()) items.push_back(GetItem(offer));
    }
}

// --- Making offers available

// Offers only appear on certain occasions, for example when the player opens the shop. Gives the player new offers for this
// occasion, and returns them. The player can only have a few offers at a time. Those in `madeAvailableBefore` count, too: this
// function has returned them a moment ago, for the same occasion.
TriggerItems OffersManager::MakeItemsAvailable(const OccasionFilter& matchesOccasion, const TriggerItems& madeAvailableBefore) {
    EndSoldOut();       // makes room for new offers
    DropMissed();
    StartArtChecks();   // an offer needs its pictures on the device; the next call of this function uses the results
    const Items startingSoon = SelectOwnKind(madeAvailableBefore);   // without the micro events, which have their own limit
    const std::size_t usedPlaces = GetActive().size() + startingSoon.size();
    return MakeAvailable(GetMaxItems() - static_cast<int>(usedPlaces), matchesOccasion);
}

// Some offers are only for certain days, for example the weekend. If the player has got such an offer, but hasn't seen it in time,
// takes it away. So they can get it again the next time.
void OffersManager::DropMissed() {
    for (const CorvexOffer& offer : GetAllItems()) {
        if (!HasSetting(offer)) continue;
        OfferSetting& setting = GetSetting(offer);
        const bool isUnseen = setting.IsAvailable() && !setting.IsRunning();   // an offer starts when its popup opens
        if (isUnseen && !offer.IsInsideDateRange()) setting.Postpone(/*wasRunningBefore=*/false);
    }
}

// Starts to check whether the art of all offers is on the device. The next call of MakeItemsAvailable() uses the results.
void OffersManager::StartArtChecks() {
    for (const CorvexOffer& offer : GetAllItems()) {
        if (const Addressable art = GetAddressable(offer)) GetCache().StartCheck(art);
    }
}

// Returns true if the player can get this offer now. `areAllPlacesFree` is true if the player has no other offers.
bool OffersManager::CanMakeAvailable(const CorvexOffer& offer, OfferSetting& setting, bool areAllPlacesFree) {
    // Offers for players who run out of moves appear in levels. They don't compete with others on the map, so the next two rules
    // aren't for them.
    const bool appearsOnMap = !offer.IsForOutOfMoves();
    if (appearsOnMap) {
        const bool mustBeAlone = offer.notShowWithAnyOther;
        if (mustBeAlone && !areAllPlacesFree) return false;
        if (HadAnotherVariant(offer)) return false;   // each player only gets one variant of the offer
    }
    if (!HasPrices(offer) || !setting.CanActivate(offer)) return false;
    const Addressable art = GetAddressable(offer);
    return art && GetCache().IsCached(art);   // the pictures are on the device, so the player needn't wait for a download
}

// Returns true if the prices of everything in the offer are known. Prices in money come from the phone's store, which may not have
// answered yet.
bool OffersManager::HasPrices(const CorvexOffer& offer) const {
    // What the offer contains can depend on the price that the player usually pays (`tier`).
    const int tier = GetPlayer().GetSettings().GetSegmentation().GetTier(offer.tierType);
    const auto bundles = offer.GetUserStockedBundles(tier);
    for (const CorvexOffer::StockedBundle& each : bundles) {
        const Product* product = GetConfiguration().GetProductById(each.bundle.productId);
        const bool costsMoney = product && !product->price.storeId.empty();   // other bundles are free, or cost gold or shells
        if (costsMoney && !DataFramework::Get<IAPHandler>()->GetProductMeta(product->id)) return false;
    }
    return !bundles.empty();   // false if the offer has nothing to sell
}

// --- Showing offers

// Returns true if everything that the offer's popup shows is known: the prices, and how much the player saves. The popup finds that
// out by comparing the offer with the smallest pack of gold in the shop, so it needs the price of this pack, too.
bool OffersManager::IsReadyToShow(const CorvexOffer& offer) {
    const auto& shop = GetConfiguration().ui.shopPopup;
    const Product* smallestPack = shop.GetBaseProduct();
    if (!IAPHandler::IsInitialized() || !smallestPack || shop.GetGoldInSmallestPack() <= 0) return false;
    const auto packInStore = DataFramework::Get<IAPHandler>()->GetProductMeta(smallestPack->id);
    const bool isPackPriceKnown = packInStore && packInStore->localizedPrice > 0;
    return isPackPriceKnown && HasPrices(offer);
}

// Starts an offer, or reminds the player of it. Both happen in a popup, so this adds a command to `itemsCommands` that opens the
// popup later. The map has room for `freePlaces` buttons of new offers. `startingItems` are the offers that already take a place.
void OffersManager::StartOrRemind(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                                  std::vector<std::shared_ptr<const CorvexOffer>>& startingItems, int freePlaces) {
    if (item.config->IsForOutOfMoves()) return StartForOutOfMoves(item, placement);   // without a popup
    const bool canOpenMorePopups = std::ssize(itemsCommands) < GetMaxItems();   // each command opens one
    if (!canOpenMorePopups) return;
    const bool isNew = !item.setting->IsActive(*item.config);
    const bool isMapFull = std::ssize(startingItems) >= freePlaces;
    if (isNew && isMapFull) return;
    itemsCommands.push_back(Show(item, placement, /*onBoughtAction=*/{}));
    if (isNew) startingItems.push_back(item.config);
}

// Some offers only appear when the player runs out of moves in a level. Starts such an offer, unless it is already running. From
// then on, levels can show it.
void OffersManager::StartForOutOfMoves(const Item& item, Placements placement) {
    const auto& [offer, setting] = item;
    const bool isNew = !setting->IsActive(*offer);
    if (isNew) {
        Assertions::Assert::IsTrue(setting->IsAvailable(), offer->id + " is activated before it is available");
        setting->Activate(*offer, placement, "NewOffer");
        GetPlayer().GetSettings().GetSegmentation().UpdateActivatedOffer(offer->id);   // other offers can depend on this one
    }
    setting->UpdatePopupCooldown(*offer, placement);   // the offer counts as shown, although no popup opens now
}

// Opens the offer's popup, which activates the offer.
CommandEnumerator OffersManager::Show(Item item, Placements placement, Action onBoughtAction) {
    // Without this check, an offer that has ended behind another popup would start again.
    if (!IsStillOffered(*item.config, *item.setting)) co_return;
    {
        const ShownSkin artInUse(*this, *item.config);   // until the end of this block
        const auto data = MakeData<OfferData>(item, placement, std::move(onBoughtAction));
        co_yield ShowPopup(item, data);
    }
    ReleaseUnusedItemsAssets();
}

// Returns the data for the popup of an offer. `placement` is the part of the game in which the popup opens, for example the shop.
template <class Data>
Data OffersManager::MakeData(const Item& item, Placements placement, Action onBoughtAction) {
    Data data;
    data.reason = placement;
    data.offer = item.config;
    data.offerSetting = item.setting;
    // The popup calls this after each purchase. `isOver` is true if the player can buy nothing else in this offer.
    data.onBoughtAction = [item, placement, onBoughtAction = std::move(onBoughtAction)](bool isOver) {
        const auto& [offer, setting] = item;
        const ItemEndReason reason = offer->oneTimeOffer ? ItemEndReason::OneTimePurchase : ItemEndReason::SoldOut;
        // Ends the offer if it is over. Sold-out offers with `keepWhenBought` stay nevertheless, even with `force`.
        setting->DeactivateIfPossible(*offer, /*force=*/isOver, placement, reason);
        UpdatableContents<CorvexOffer>::RefreshAll();   // updates the buttons of offers
        if (onBoughtAction) onBoughtAction();
    };
    return data;
}

CommandDelegate OffersManager::ShowItemPopup(const CorvexOffer& offer, const PopupData& data) {
    return ShowAndWait(GetPopupName(offer), data);
}

// Some offers have their own layout. It has to be loaded before the popup opens.
CommandDelegate OffersManager::OnPreShowing(const Addressable& addressable, const PopupData& data) {
    const auto& art = static_cast<const OfferAddressable&>(*addressable);
    const auto useComposition = [offerData = data.As<OfferData>()](Engine::SceneObject& composition) {
        offerData->customSkinCompositionGO = &composition;
    };
    return LoadComposition(art.GetOfferCustomSkinCompositionTemplateAddress(), useComposition);
}

void OffersManager::ShowOffer(const Item& offerToShow, Placements placement, Action onBoughtAction) {
    if (offerToShow.config->IsForOutOfMoves() || GetTriggersManager().IsShowingPopups()) return;   // ignore a second tap
    GetTriggersManager().ShowPopups({Show(offerToShow, placement, std::move(onBoughtAction))});
}

// --- Offers for players who run out of moves

// Some offers ("immediate" offers) only appear when the player runs out of moves in a level. Returns those that the player has.
OffersManager::Items OffersManager::GetActiveImmediateOffers() {
    // Some of these offers sell the golden ticket for the city pass. They only make sense if the player can still use the ticket.
    const auto pass = DataFramework::Get<BattlePassManager>();
    const bool canUseTicket = pass->HasBattlePass() && !pass->HasEnded() && !pass->IsGolden();
    Items immediateOffers;
    for (const Item& item : GetActiveOrAvailable()) {
        if (!item.config->IsForOutOfMoves() || !IsStillOffered(*item.config, *item.setting)) continue;
        const bool sellsTicket = item.config->type == OfferType::CityPassImmediate;
        if (canUseTicket || !sellsTicket) immediateOffers.push_back(item);
    }
    return immediateOffers;
}

// Some offers appear when the player runs out of moves in a level. This function loads such an offer when the level starts, so that
// it can appear without a delay. The offer contains `goodToContinue`, which lets the player go on with the level. `onOfferLoaded`
// gets the offer, or null if it can't be shown.
CommandEnumerator OffersManager::LoadImmediateOffer(Item offerToShow, Placements placement, GoodType goodToContinue,
                                                    TakeOffer onOfferLoaded, Action onBoughtAction,
                                                    std::function<void(bool isBought)> onPurchaseEnded) {
    const auto art = std::dynamic_pointer_cast<const ImmediateOfferAddressable>(GetAddressable(*offerToShow.config));
    if (!art) {   // no pictures are configured
        onOfferLoaded(nullptr);
        co_return;
    }
    const auto ownLayout = std::make_shared<Engine::Handle<Engine::SceneObject>>();   // stays null if the offer has none
    co_yield LoadComposition(art->GetPartAddress(ImmediateOfferAddressable::Part::CustomSkinComposition),
                             [ownLayout](Engine::SceneObject& layout) { *ownLayout = &layout; });
    co_yield Commands::WaitForCall([art](Commands::Done done) {   // loads the pictures
        DataFramework::Get<AddressableManager>()->PreWarmAssets({art}, [done](bool) { done(); });
    });
    auto data = MakeData<ImmediateOfferData>(offerToShow, placement, std::move(onBoughtAction));   // called after each purchase
    data.customSkinCompositionGO = *ownLayout;
    data.hideOfferGroups = true;   // the popup for players without moves shows what the offer contains
    data.specialGoodType = goodToContinue;   // doesn't fly to a counter as other goods do, because the player uses it at once
    data.onPurchaseEnded = std::move(onPurchaseEnded);   // called when the player has seen their goods, or the purchase has failed
    // Keeps the pictures in memory until onClose() is called.
    const auto artInUse = std::make_shared<std::optional<ShownSkin>>(std::in_place, *this, *offerToShow.config);
    data.onClose = [this, artInUse] {
        artInUse->reset();
        ReleaseUnusedItemsAssets();
    };
    onOfferLoaded(Zuzivaz::PopUpImmediateOffer::Prepare(data));
}

// --- Selling and ending offers

// Called when the player has bought a bundle of an offer. `numericId` and `variantId` identify the offer. Some offers have a reward
// for players who buy everything. If this was the last bundle, gives the player this reward and returns it.
std::optional<Bundle> OffersManager::CountPurchase(int numericId, int variantId, const Bundle& bundle) {
    OfferSetting& setting = GetSettings().GetState(numericId, variantId);
    const bool wasSoldOut = setting.IsSoldOut();   // possible if the payment arrives late
    setting.PurchaseBundle(bundle);   // the offer has one bundle less from now on
    const bool isLastBundle = !wasSoldOut && setting.IsSoldOut();
    if (!isLastBundle) return {};

    const auto& offers = GetAllItems();
    const auto offer = std::ranges::find_if(offers, [&](const CorvexOffer& each) {
        return each.numericId == numericId && each.variantId == variantId;
    });
    const bool hasReward = offer != offers.end() && offer->type == OfferType::Ladder && !offer->completionBundleId.empty();
    return hasReward ? GrantLadderReward(offer->completionBundleId) : std::nullopt;
}

// Ends sold-out offers that no popup has ended. This happens if the payment took long, or if the game
// was closed during the purchase.
void OffersManager::EndSoldOut() {
    if (!HasItems()) return;
    bool hasEnded = false;
    for (const CorvexOffer& offer : GetAllItems()) {
        if (!HasSetting(offer)) continue;
        OfferSetting& setting = GetSetting(offer);
        const bool hasBundles = setting.GetBundles().GetCount() > 0;   // without bundles, IsSoldOut() would be true
        const bool isOver = offer.oneTimeOffer ? setting.GetTimesPurchased() > 0 : setting.IsSoldOut();
        if (!setting.IsRunning() || !hasBundles || !isOver) continue;
        setting.DeactivateIfPossible(offer, /*force=*/true, /*placement=*/{},
                                     offer.oneTimeOffer ? ItemEndReason::OneTimePurchase : ItemEndReason::SoldOut);
        hasEnded = true;
    }
    if (hasEnded) UpdatableContents<CorvexOffer>::RefreshAll();
}

struct OffersManager::UnusedArt {
    Addressable art;
    bool hasButton = false;   // the player has an offer with this art, whose button can be on the map
};

// Each offer has its own pictures ("art") for its popup and its button on the map. Unloads those that aren't visible now.
void OffersManager::ReleaseUnusedItemsAssets() {
    if (!HasItems()) return;
    AddressableManager& manager = *DataFramework::Get<AddressableManager>();
    for (const auto& [art, hasButton] : FindUnusedArt()) {
        if (hasButton) {
            static_cast<const OfferAddressable&>(*art).ReleasePopupAssets(manager);   // keeps the picture of the button
        } else {
            manager.ReleaseAssets(Addressables{art});
        }
    }
}

// Returns the art of all offers whose popups are closed. Several offers can have the same art, which is only returned once.
std::vector<OffersManager::UnusedArt> OffersManager::FindUnusedArt() {
    std::vector<UnusedArt> allUnused;
    const auto getAddress = [](const UnusedArt& each) { return each.art->GetAddress(); };
    for (const CorvexOffer& offer : GetAllItems()) {
        const Addressable art = GetAddressable(offer);
        const bool isPopupOpen = art && openPopupsByArt[art->GetAddress()] > 0;
        if (!art || isPopupOpen) continue;
        auto unused = std::ranges::find(allUnused, art->GetAddress(), getAddress);
        if (unused == allUnused.end()) unused = allUnused.insert(allUnused.end(), {.art = art});
        const bool hasOffer = HasSetting(offer) && GetSetting(offer).IsAvailable();
        if (hasOffer) unused->hasButton = true;
    }
    return allUnused;
}

}  // namespace Corvex
