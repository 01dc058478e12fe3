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

// Opens a popup, and waits until onClose is called. If another popup follows, that popup may be the one that calls onClose.
CommandEnumerator ShowAndWait(std::string_view name, Zuzivaz::PopupData data) {
    const auto hasEnded = std::make_shared<bool>(false);
    data->onClose = [hasEnded, andThen = std::exchange(data->onClose, nullptr)] {
        *hasEnded = true;
        if (andThen) andThen();
    };
    if (!(co_yield DataFramework::Get<TriggerManager>()->OpenPopup(name, data))) co_return;
    co_yield Commands::WaitWhile([hasEnded] { return !*hasEnded && PopupManager::GetInstance().HasOpenPu(); });
}

// Loads a template, and passes the new object to take(). Does nothing if the template doesn't exist or can't be loaded.
CommandDelegate LoadComposition(std::string address, std::function<void(Engine::SceneObject& instance)> take) {
    const auto content = DataFramework::Get<AddressableManager>();
    if (!content->HasKey(address)) return Commands::None();
    return Commands::WaitForCall([=](Commands::Done done) {
        const auto show = [take, done](Engine::SceneObject& instance) {
            take(instance);
            done();
        };
        content->LoadAddressableAsset<Engine::SceneObject>(address, show, done);
    });
}

}  // namespace

OffersManager::OffersManager(int maxItems, TriggerManager& triggersManager)
    : BaseEventsManager(maxItems, triggersManager, std::make_unique<OffersCache>()) {}

// --- Records and states

bool OffersManager::AnyItemsAvailable() const { return GetPlayer().IsInitialized() && !GetItemsSource().empty(); }
const std::vector<CorvexOffer>& OffersManager::GetItemsSource() const { return GetConfiguration().offers; }

// When the offer becomes available, assigns a skin that it keeps until it ends.
OfferSetting& OffersManager::GetSettingInternal(const CorvexOffer& offer) {
    OfferSetting& setting = GetSettings().GetAndConvertFromLegacy(offer);
    if (setting.IsAvailable() && setting.GetAssignedSkin().empty()) setting.AssignSkin(offer);
    return setting;
}
bool OffersManager::HasSetting(const CorvexOffer& offer) const { return GetSettings().Has(offer); }
Addressable OffersManager::GetAddressable(const CorvexOffer& offer) const {
    return OfferAddressable::Get(offer, HasSetting(offer) ? GetSettings()[offer].GetAssignedSkin() : "");
}

void OffersManager::FillActive(Items& items) {
    for (const CorvexOffer& offer : GetItemsSource()) {
        if (std::ssize(items) >= GetMaxItems()) return;
        if (!offer.IsImmediate() && GetSetting(offer).IsActive(offer) && offer.IsValid()) items.push_back(Keep(offer));
    }
}

// --- Making offers available

TriggerItems OffersManager::MakeItemsAvailable(const Trigger& trigger, const TriggerItems& mustBeAlreadyActivated) {
    EndSoldOut();
    AskForArt();
    const auto already = std::ranges::count_if(mustBeAlreadyActivated, [](const auto& item) {
        return dynamic_cast<const CorvexOffer*>(item.first.get()) != nullptr;
    });
    return MakeAvailable(GetMaxItems() - static_cast<int>(GetActive().size() + already), trigger);
}

// Starts to check whether the art of all offers is on the device. The next call of MakeItemsAvailable() uses the results.
void OffersManager::AskForArt() {
    for (const CorvexOffer& offer : GetItemsSource()) {
        const Addressable content = GetAddressable(offer);
        if (content && !GetCache().IsCached(content)) GetCache().Cache(content);
    }
}

bool OffersManager::CanMakeAvailable(const CorvexOffer& offer, OfferSetting& setting, int itemsActivated, int limit) {
    if (!offer.IsImmediate()) {
        const bool isAlone = itemsActivated == 0 && limit == GetMaxItems();
        if (offer.notShowWithAnyOther && !isAlone) return false;
        if (HadAnotherVariant(offer)) return false;
    }
    if (!HasPrices(offer) || !setting.CanActivate(offer)) return false;
    const Addressable content = GetAddressable(offer);
    return content && GetCache().IsCached(content);
}

bool OffersManager::HasPrices(const CorvexOffer& offer) const {
    const auto stocked = offer.GetUserStockedBundles(GetPlayer().GetSettings().GetSegmentation().GetTier(offer.tierType));
    return !stocked.empty() && std::ranges::all_of(stocked, [](const CorvexOffer::StockedBundle& each) {
        const Product* product = GetConfiguration().GetProductById(each.bundle.productId);
        return !product || product->price.storeId.empty() ||
               DataFramework::Get<IAPHandler>()->GetProductMeta(product->id).has_value();
    });
}

// --- Showing offers

bool OffersManager::CanShowItemAdditionalCheck(const CorvexOffer& offer) {
    const auto& shop = GetConfiguration().ui.shopPopup;
    const Product* base = shop.GetBaseProduct();
    if (!IAPHandler::IsInitialized() || !base || shop.GetAdjustedGoldByMultiplier(1) <= 0) return false;
    const auto meta = DataFramework::Get<IAPHandler>()->GetProductMeta(base->id);
    return meta && meta->localizedPrice > 0 && HasPrices(offer);
}

int OffersManager::ProcessActivation(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                                     int activatedToShow, int maxAvailableToShow,
                                     const std::vector<std::shared_ptr<const CorvexOffer>>&) {
    const auto& [offer, setting] = item;
    const bool isNew = !setting->IsActive(*offer);
    if (offer->IsImmediate()) {   // no popup opens now: the offer appears when the player runs out of moves
        if (isNew) {
            Assertions::Assert::IsTrue(setting->IsAvailable(), offer->id + " is activated before it is available");
            setting->Activate(*offer, placement, "NewOffer");
            GetPlayer().GetSettings().GetSegmentation().UpdateActivatedOffer(offer->id);
        }
        setting->UpdatePopupCooldown(*offer, placement);
        return activatedToShow;
    }
    if (std::ssize(itemsCommands) >= GetMaxItems() || (isNew && activatedToShow >= maxAvailableToShow)) return activatedToShow;
    itemsCommands.push_back(Show(item, placement, {}));
    return activatedToShow + isNew;
}

// Opens the offer's popup, which activates the offer.
CommandEnumerator OffersManager::Show(Item item, Placements placement, Action onBoughtAction) {
    {
        const ShownSkin skin(*this, *item.first);
        auto data = MakeData<OfferData>(item, placement, [onBoughtAction](bool) {
            if (onBoughtAction) onBoughtAction();
        });
        co_yield ShowPopup(item, data, false);
    }
    ReleaseUnusedItemsAssets();
}

template <class Data>
Data OffersManager::MakeData(const Item& item, Placements placement, std::function<void(bool isSoldOut)> onBoughtAction) {
    Data data;
    data.reason = placement;
    data.offer = item.first;
    data.offerSetting = item.second;
    data.onBoughtAction = [item, placement, andThen = std::move(onBoughtAction)](bool isSoldOut) {
        const auto& [offer, setting] = item;
        setting->DeactivateIfPossible(*offer, isSoldOut, placement,
                                      offer->oneTimeOffer ? ItemEndReason::OneTimePurchase : ItemEndReason::SoldOut);
        UpdatableContents<CorvexOffer>::RefreshAll();
        if (andThen) andThen(isSoldOut);
    };
    return data;
}

CommandDelegate OffersManager::ShowItemPopup(const CorvexOffer& offer, const PopupData& data, bool) {
    return offer.IsImmediate() ? Commands::None() : CommandDelegate(ShowAndWait(GetPopupName(offer), data));
}

CommandDelegate OffersManager::OnPreShowing(const Addressable& addressable, const PopupData& data) {
    const auto& content = static_cast<const OfferAddressable&>(*addressable);
    return LoadComposition(content.GetOfferCustomSkinCompositionTemplateAddress(),
                           [record = data.As<OfferData>()](Engine::SceneObject& own) { record->customSkinCompositionGO = &own; });
}

void OffersManager::ShowOffer(const Item& offerToShow, Placements placement, Action onBoughtAction) {
    if (offerToShow.first->IsImmediate() || GetTriggersManager().IsShowingPopups()) return;   // ignore a second tap
    GetTriggersManager().ShowPopups({Show(offerToShow, placement, std::move(onBoughtAction))});
}

// --- Offers for players who run out of moves

OffersManager::Items OffersManager::GetActiveImmidiateOffers() {
    Items items = GetActiveOrAvailable();
    std::erase_if(items, [](const Item& item) {
        if (item.first->type != OfferType::CityPassImmediate) return item.first->type != OfferType::Immediate;
        const auto pass = DataFramework::Get<BattlePassManager>();
        return !pass->HasBattlePass() || pass->HasEnded() || pass->IsGolden();
    });
    return items;
}

CommandEnumerator OffersManager::LoadImmediateOffer(Item offerToShow, Placements placement, GoodType specialGoodType,
                                                    TakeOffer onOfferLoaded, std::function<void(bool)> onBoughtAction,
                                                    std::function<void(bool)> onConsumed) {
    const Addressable content = GetAddressable(*offerToShow.first);
    const auto art = std::dynamic_pointer_cast<const ImmediateOfferAddressable>(content);
    if (!art) {
        onOfferLoaded(nullptr);
        co_return;
    }
    auto data = MakeData<ImmediateOfferData>(offerToShow, placement, std::move(onBoughtAction));
    const auto own = std::make_shared<Engine::Handle<Engine::SceneObject>>();
    co_yield LoadComposition(art->GetPartAddress(ImmediateOfferAddressable::Part::CustomSkinComposition),
                             [own](Engine::SceneObject& instance) { *own = &instance; });
    co_yield Commands::WaitForCall([content](Commands::Done done) {
        DataFramework::Get<AddressableManager>()->PreWarmAssets({content}, [done](bool) { done(); });
    });
    data.customSkinCompositionGO = *own;
    data.hideOfferGroups = true;
    data.specialGoodType = specialGoodType;
    data.onConsumed = std::move(onConsumed);
    const auto skin = std::make_shared<std::unique_ptr<ShownSkin>>(new ShownSkin(*this, *offerToShow.first));
    data.onClose = [this, skin] {
        skin->reset();
        ReleaseUnusedItemsAssets();
    };
    onOfferLoaded(Zuzivaz::PopUpImmediateOffer::Prepare(data));
}

// --- Selling and ending offers

std::optional<Bundle> OffersManager::CountPurchase(int numericId, int variantId, const Bundle& bundle) {
    OfferSetting& setting = GetSettings().TryRecoverFromNumeric(numericId, variantId);
    const bool wasSoldOut = setting.IsSoldOut();
    setting.PurchaseBundle(bundle);
    if (wasSoldOut || !setting.IsSoldOut()) return {};

    const auto& offers = GetItemsSource();
    const auto offer = std::ranges::find_if(offers, [&](const CorvexOffer& each) {
        return each.numericId == numericId && each.variantId == variantId;
    });
    if (offer == offers.end() || offer->type != OfferType::Ladder || offer->completionBundleId.empty()) return {};
    using namespace AnalyticsDataDispatching;
    constexpr auto reason = ItemReceivedReason::LadderOfferComplete;
    constexpr auto group = ItemReceivedReasonGroup::LadderOffer;
    const auto configured = GetConfiguration().GetBundleById(offer->completionBundleId);
    if (!configured) {
        GetPlayer().GetProgress().GetLateGifts().Owe({offer->completionBundleId, GiftType::RandomColoredGift, reason, group});
        return {};
    }
    Bundle reward = configured->UpdatedGoldCopy(0);
    GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::Bonus, reason, group}, &reward);
    return reward;
}

// Ends sold-out offers that no popup has ended. This happens if the payment took long, or if the game
// was closed during the purchase.
void OffersManager::EndSoldOut() {
    if (!AnyItemsAvailable()) return;
    bool hasEnded = false;
    for (const CorvexOffer& offer : GetItemsSource()) {
        if (!HasSetting(offer)) continue;
        OfferSetting& setting = GetSetting(offer);
        const bool isBought = offer.oneTimeOffer ? setting.GetTimesPurchased() > 0 : setting.IsSoldOut();
        if (!setting.IsRunning() || setting.GetBundles().GetCount() == 0 || !isBought) continue;
        setting.DeactivateIfPossible(offer, true, {},
                                     offer.oneTimeOffer ? ItemEndReason::OneTimePurchase : ItemEndReason::SoldOut);
        hasEnded = true;
    }
    if (hasEnded) UpdatableContents<CorvexOffer>::RefreshAll();
}

void OffersManager::ReleaseUnusedItemsAssets() {
    if (!AnyItemsAvailable()) return;
    // Art that no popup is showing now. The key is its address. The value tells whether an available offer needs the art.
    std::map<std::string, bool> areNeeded;
    Addressables unused;
    for (const CorvexOffer& offer : GetItemsSource()) {
        const Addressable content = GetAddressable(offer);
        if (!content) continue;
        const auto shown = shownSkins.find(content->GetAddress());
        if (shown != shownSkins.end() && shown->second > 0) continue;
        const auto [known, isFirst] = areNeeded.try_emplace(content->GetAddress(), false);
        known->second |= HasSetting(offer) && GetSetting(offer).IsAvailable();
        if (isFirst) unused.push_back(content);
    }
    AddressableManager& manager = *DataFramework::Get<AddressableManager>();
    for (const Addressable& content : unused) {
        if (areNeeded[content->GetAddress()]) {
            static_cast<const OfferAddressable&>(*content).ReleasePopupAssets(manager);
        } else {
            manager.ReleaseAssets(Addressables{content});
        }
    }
}

}  // namespace Corvex
