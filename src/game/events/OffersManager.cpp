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
#include "game/state/events/LateGifts.h"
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

// Opens a popup, and waits until the popup calls onClose. If it leads to another popup, that one may call onClose instead. Also
// stops waiting when no popup is open any more, so that the game goes on even if onClose is never called.
CommandEnumerator ShowAndWait(std::string_view name, Zuzivaz::PopupData data) {
    const auto hasEnded = std::make_shared<bool>(false);
    data->onClose = [hasEnded, originalOnClose = data->onClose] {
        *hasEnded = true;
        if (originalOnClose) originalOnClose();
    };
    const bool hasOpened = co_yield DataFramework::Get<TriggerManager>()->OpenPopup(name, data);
    if (!hasOpened) co_return;
    co_yield Commands::WaitWhile([hasEnded] { return !*hasEnded && PopupManager::GetInstance().HasOpenPopup(); });
}

// Gives the player the reward for buying everything on a ladder offer, and returns it. If the configuration doesn't contain the
// reward at the moment, returns nothing. The player then gets it as soon as the configuration contains it again.
std::optional<Bundle> GrantLadderReward(const std::string& bundleId) {
    using namespace AnalyticsDataDispatching;
    constexpr auto reason = ItemReceivedReason::LadderOfferComplete;
    constexpr auto group = ItemReceivedReasonGroup::LadderOffer;
    const auto configured = GetConfiguration().GetBundleById(bundleId);
    if (!configured) {
        GetPlayer().GetProgress().GetLateGifts().Owe({bundleId, GiftType::RandomColoredGift, reason, group});
        return {};
    }
    Bundle reward = configured->CopyWithoutRandomizer();   // only the goods listed in the configuration, and no random ones
    GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::Bonus, reason, group}, &reward);   // adds the reward's goods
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

// Skips immediate offers, because they only appear when the player runs out of moves.
void OffersManager::FillActive(Items& items) {
    for (const CorvexOffer& offer : GetAllItems()) {
        if (std::ssize(items) >= GetMaxItems()) return;
        if (!offer.IsForOutOfMoves() && GetSetting(offer).IsActive(offer) && offer.IsValid()) items.push_back(GetItem(offer));
    }
}

// --- Making offers available

// Gives the player new offers, as many as there are free places. QueueDuePopups() shows them afterwards.
TriggerItems OffersManager::MakeItemsAvailable(const OccasionFilter& matchesOccasion, const TriggerItems& madeAvailableBefore) {
    EndSoldOut();
    StartArtChecks();   // an offer needs its pictures on the device; the next call of this function uses the results
    const Items offersBefore = SelectOwnKind(madeAvailableBefore);   // available since an earlier call, but not active yet
    const std::size_t usedPlaces = GetActive().size() + offersBefore.size();
    return MakeAvailable(GetMaxItems() - static_cast<int>(usedPlaces), matchesOccasion);
}

// Starts to check whether the art of all offers is on the device. The next call of MakeItemsAvailable() uses the results.
void OffersManager::StartArtChecks() {
    for (const CorvexOffer& offer : GetAllItems()) {
        if (const Addressable art = GetAddressable(offer)) GetCache().StartCheck(art);
    }
}

// Only offers whose art is already on the device can start, so that players never wait for a download. Immediate offers skip some
// checks: they only appear when the player runs out of moves, so they don't compete with the offers on the map, and the player can
// have several variants of them.
bool OffersManager::CanMakeAvailable(const CorvexOffer& offer, OfferSetting& setting, bool areAllPlacesFree) {
    if (!offer.IsForOutOfMoves()) {
        if (offer.notShowWithAnyOther && !areAllPlacesFree) return false;
        if (HadAnotherVariant(offer)) return false;
    }
    if (!HasPrices(offer) || !setting.CanActivate(offer)) return false;
    const Addressable art = GetAddressable(offer);
    return art && GetCache().IsCached(art);
}

// Returns true if the store knows the prices of all bundles that the offer sells to this player for money. Bundles that cost gold
// or shells, or nothing, need no price from the store. The player's tier, which is the price that they usually pay, decides which
// bundles the offer has.
bool OffersManager::HasPrices(const CorvexOffer& offer) const {
    const int tier = GetPlayer().GetSettings().GetSegmentation().GetTier(offer.tierType);
    const auto bundles = offer.GetUserStockedBundles(tier);
    return !bundles.empty() && std::ranges::all_of(bundles, [](const CorvexOffer::StockedBundle& each) {
        const Product* product = GetConfiguration().GetProductById(each.bundle.productId);
        const bool costsMoney = product && !product->price.storeId.empty();
        return !costsMoney || DataFramework::Get<IAPHandler>()->GetProductMeta(product->id).has_value();
    });
}

// --- Showing offers

// Returns true if all prices that the offer's popup shows are known. The popup also tells how much the player saves. It calculates
// that from the price of the smallest pack of gold in the shop.
bool OffersManager::IsReadyToShow(const CorvexOffer& offer) {
    const auto& shop = GetConfiguration().ui.shopPopup;
    const Product* smallestPack = shop.GetBaseProduct();
    if (!IAPHandler::IsInitialized() || !smallestPack || shop.GetGoldInSmallestPack() <= 0) return false;
    const auto storeData = DataFramework::Get<IAPHandler>()->GetProductMeta(smallestPack->id);
    return storeData && storeData->localizedPrice > 0 && HasPrices(offer);
}

// Queues the offer's popup, which starts the offer, or reminds the player of it. Adds the offer to startingItems if it is new and
// uses one of the free places.
void OffersManager::StartOrRemind(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                                  std::vector<std::shared_ptr<const CorvexOffer>>& startingItems, int freePlaces) {
    const auto& [offer, setting] = item;
    const bool isNew = !setting->IsActive(*offer);
    if (offer->IsForOutOfMoves()) {
        // The offer starts now, but it only appears when the player runs out of moves in a level. So it needs no place on the map.
        if (isNew) {
            Assertions::Assert::IsTrue(setting->IsAvailable(), offer->id + " is activated before it is available");
            setting->Activate(*offer, placement, "NewOffer");
            GetPlayer().GetSettings().GetSegmentation().UpdateActivatedOffer(offer->id);
        }
        setting->UpdatePopupCooldown(*offer, placement);   // counts as shown, although no popup opens now
        return;
    }
    const bool canOpenMorePopups = std::ssize(itemsCommands) < GetMaxItems();   // each command opens one
    const bool hasFreePlace = std::ssize(startingItems) < freePlaces;
    if (!canOpenMorePopups || (isNew && !hasFreePlace)) return;
    itemsCommands.push_back(Show(item, placement, /*onBoughtAction=*/{}));
    if (isNew) startingItems.push_back(offer);
}

// Opens the offer's popup, which activates the offer.
CommandEnumerator OffersManager::Show(Item item, Placements placement, Action onBoughtAction) {
    {
        const ShownSkin artInUse(*this, *item.config);   // until the end of this block
        const auto data = MakeData<OfferData>(item, placement, std::move(onBoughtAction));
        co_yield ShowPopup(item, data);
    }
    ReleaseUnusedItemsAssets();
}

// Returns the data for the offer's popup. The popup calls onBoughtAction after each purchase. `isOver` is true if the offer is sold
// out, or can only be bought once.
template <class Data>
Data OffersManager::MakeData(const Item& item, Placements placement, Action onBoughtAction) {
    Data data;
    data.reason = placement;
    data.offer = item.config;
    data.offerSetting = item.setting;
    data.onBoughtAction = [item, placement, onBoughtAction = std::move(onBoughtAction)](bool isOver) {
        const auto& [offer, setting] = item;
        const ItemEndReason reason = offer->oneTimeOffer ? ItemEndReason::OneTimePurchase : ItemEndReason::SoldOut;
        // Ends the offer if isOver is true, or if its time is up. Offers with `keepWhenBought` stay when they are sold out.
        setting->DeactivateIfPossible(*offer, /*force=*/isOver, placement, reason);
        UpdatableContents<CorvexOffer>::RefreshAll();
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

// Returns the offers for players who run out of moves in a level ("immediate" offers). Those of the type CityPassImmediate sell the
// golden city pass. So they are only included while a city pass is running, and if the player hasn't bought the golden one yet.
OffersManager::Items OffersManager::GetActiveImmediateOffers() {
    Items items = GetActiveOrAvailable();
    std::erase_if(items, [](const Item& item) { return !item.config->IsForOutOfMoves(); });

    const auto pass = DataFramework::Get<BattlePassManager>();
    const bool canBuyPass = pass->HasBattlePass() && !pass->HasEnded() && !pass->IsGolden();
    if (!canBuyPass) std::erase_if(items, [](const Item& item) { return item.config->type == OfferType::CityPassImmediate; });
    return items;
}

// Runs when a level starts, so that the offer can appear at once if the player runs out of moves. `goodToContinue` is the good that
// lets them go on with the level. `onOfferLoaded` gets the offer, or null if it can't be shown. `onBoughtAction` is called after
// each purchase. `onPurchaseEnded` is called after the player has seen what they have bought, or when the purchase has failed.
CommandEnumerator OffersManager::LoadImmediateOffer(Item offerToShow, Placements placement, GoodType goodToContinue,
                                                    TakeOffer onOfferLoaded, Action onBoughtAction,
                                                    std::function<void(bool isBought)> onPurchaseEnded) {
    const auto art = std::dynamic_pointer_cast<const ImmediateOfferAddressable>(GetAddressable(*offerToShow.config));
    if (!art) {
        onOfferLoaded(nullptr);
        co_return;
    }
    const auto ownLayout = std::make_shared<Engine::Handle<Engine::SceneObject>>();   // stays null if the offer has none
    co_yield LoadComposition(art->GetPartAddress(ImmediateOfferAddressable::Part::CustomSkinComposition),
                             [ownLayout](Engine::SceneObject& layout) { *ownLayout = &layout; });
    co_yield Commands::WaitForCall([art](Commands::Done done) {
        DataFramework::Get<AddressableManager>()->PreWarmAssets({art}, [done](bool) { done(); });
    });
    auto data = MakeData<ImmediateOfferData>(offerToShow, placement, std::move(onBoughtAction));
    data.customSkinCompositionGO = *ownLayout;
    data.hideOfferGroups = true;   // the out-of-moves popup shows the bundle
    data.specialGoodType = goodToContinue;   // doesn't fly to a counter, because it is used at once
    data.onPurchaseEnded = std::move(onPurchaseEnded);
    // The art stays loaded as long as artInUse has a value. All copies of onClose share it, so the first call releases the art.
    const auto artInUse = std::make_shared<std::optional<ShownSkin>>(std::in_place, *this, *offerToShow.config);
    data.onClose = [this, artInUse] {
        artInUse->reset();
        ReleaseUnusedItemsAssets();
    };
    onOfferLoaded(Zuzivaz::PopUpImmediateOffer::Prepare(data));
}

// --- Selling and ending offers

// Call this when the player has bought a bundle of an offer. A ladder is an offer that sells one bundle after another, and ends
// with a reward. If the player has just bought its last bundle, this function grants the reward and returns it.
std::optional<Bundle> OffersManager::CountPurchase(int numericId, int variantId, const Bundle& bundle) {
    OfferSetting& setting = GetSettings().GetState(numericId, variantId);
    const bool wasSoldOut = setting.IsSoldOut();
    setting.PurchaseBundle(bundle);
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

// Unloads the art of all offers whose popups are closed. If the player has an offer, the picture of its button stays loaded.
void OffersManager::ReleaseUnusedItemsAssets() {
    if (!HasItems()) return;
    struct UnusedArt {
        Addressable art;
        bool hasButton = false;   // whether the player has an offer with this art
    };
    std::vector<UnusedArt> allUnused;
    for (const CorvexOffer& offer : GetAllItems()) {
        const Addressable art = GetAddressable(offer);
        if (!art || openPopupsByArt[art->GetAddress()] > 0) continue;
        const auto getAddress = [](const UnusedArt& each) { return each.art->GetAddress(); };
        auto unused = std::ranges::find(allUnused, art->GetAddress(), getAddress);   // several offers can have the same art
        if (unused == allUnused.end()) unused = allUnused.insert(allUnused.end(), {.art = art});
        if (HasSetting(offer) && GetSetting(offer).IsAvailable()) unused->hasButton = true;
    }
    AddressableManager& manager = *DataFramework::Get<AddressableManager>();
    for (const auto& [art, hasButton] : allUnused) {
        if (hasButton) {
            static_cast<const OfferAddressable&>(*art).ReleasePopupAssets(manager);
        } else {
            manager.ReleaseAssets(Addressables{art});
        }
    }
}

}  // namespace Corvex
