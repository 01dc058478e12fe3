#include "game/events/BaseEventsManager.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/content/AddressableManager.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/EndedRuns.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandList;
using CommandLibrary::Commands;

namespace {

bool OpensOnlyOnce(const TriggerConfigurable& item) { return item.placement.popup.reminder.onMenuOnce == true; }

}  // namespace

template <class TConfig, class TSetting>
BaseEventsManager<TConfig, TSetting>::BaseEventsManager(int maxItems, TriggerManager& triggersManager,
                                                        std::unique_ptr<AddressableCache> cache)
    : maxItems(maxItems), triggersManager(triggersManager), cache(std::move(cache)) {}

// Counts how many popups show the item's art, because art that is visible mustn't be unloaded. The destructor counts down. The
// TriggerManager owns `manager`, so this object keeps the TriggerManager alive until then.
template <class TConfig, class TSetting>
BaseEventsManager<TConfig, TSetting>::ShownSkin::ShownSkin(BaseEventsManager& manager, const TConfig& item)
    : ownerOfManager(Engine::Hold(&manager.triggersManager)), manager(manager) {
    if (const Addressable art = manager.GetAddressable(item)) address = art->GetAddress();
    ++manager.openPopupsByArt[address];
}

template <class TConfig, class TSetting>
TSetting& BaseEventsManager<TConfig, TSetting>::GetSetting(const TConfig& item) {
    TSetting& setting = FindOrCreateSetting(item);
    if (!setting.IsAssigned()) setting.Assign(item);   // saves the item's ID in a new state
    return setting;
}

template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::GetItem(const TConfig& item) -> Item {
    return {GetConfiguration().Keep(item), &GetSetting(item)};
}

template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::GetActive() -> Items {
    Items active;
    if (HasItems()) FillActive(active);
    return active;
}

// Starts to check whether the art of all running items is on the device.
template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::CheckArtOfActive(const std::function<Addressable(const TConfig& item)>& getArt) {
    for (const auto& [item, setting] : GetActive()) {
        if (const Addressable art = getArt(*item)) cache->StartCheck(art);
    }
}

// The art of items that the player has stays in memory. Adds its addresses.
template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::AddArtToKeep(std::set<std::string>& addresses) {
    if (!HasItems()) return;
    for (const TConfig& item : GetAllItems()) {
        if (!HasSetting(item) || !GetSetting(item).IsAvailable()) continue;
        const Addressable art = GetAddressable(item);
        if (art) std::ranges::copy(art->GetAssetAddresses(), std::inserter(addresses, addresses.end()));
    }
}

// Ends items that are over. Items that ended too early, because the device's clock was wrong, resume first.
template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::EndItems(ItemEndReason endReason) {
    if (!HasItems()) return;
    GetPlayer().GetProgress().GetEndedRuns().RemoveFutureRuns();   // drops runs with a wrong start date
    for (const TConfig& item : GetAllItems()) {
        GetSetting(item).ResumeIfPossible(item);
        GetSetting(item).DeactivateIfPossible(item, /*force=*/false, /*placement=*/{}, endReason);
    }
    ReleaseUnusedItemsAssets();
}

// Runs on each occasion on which offers or micro events can appear, for example when the player opens the shop. Ends those that are
// over, and then gives the player new ones, as long as there are free places. `madeAvailableBefore` are the results of earlier
// calls on the same occasion. They use up places, too.
template <class TConfig, class TSetting>
TriggerItems BaseEventsManager<TConfig, TSetting>::UpdateAvailableItems(const OccasionFilter& matchesOccasion,
                                                                        const TriggerItems& madeAvailableBefore) {
    if (!HasItems()) return {};
    AddressableCache::Items all, available;
    for (const TConfig& item : GetAllItems()) {
        all.push_back(&item);
        if (HasSetting(item) && GetSetting(item).IsAvailable()) available.push_back(&item);
    }
    cache->DownloadAndDeleteArt(all, /*mustKeep=*/available);   // downloads the art of items that start soon
    EndItems(ItemEndReason::Expired);
    return MakeItemsAvailable(matchesOccasion, madeAvailableBefore);
}

// Returns all items, those with the highest numericId first. Equal items keep the order of the configuration.
template <class TConfig, class TSetting>
std::vector<const TConfig*> BaseEventsManager<TConfig, TSetting>::GetByPriority() const {
    std::vector<const TConfig*> items;
    for (const TConfig& item : GetAllItems()) items.push_back(&item);
    std::ranges::stable_sort(items, std::ranges::greater(),
                             [](const TConfig* item) { return std::pair(item->numericId, item->variantId); });
    return items;
}

// Gives the player new items that may appear on this occasion, until no place is free. They start later, usually when their popup
// opens. Items for which `needsPlace` returns false don't use up a place, but they only appear while a place is free, too.
template <class TConfig, class TSetting>
TriggerItems BaseEventsManager<TConfig, TSetting>::MakeAvailable(
    int freePlaces, const OccasionFilter& matchesOccasion, const std::function<bool(const TConfig& item)>& needsPlace) {
    TriggerItems madeAvailable;
    std::set<int> newNumericIds;   // variants of an item have the same numericId; each call adds only one of them
    int usedPlaces = 0;
    for (const TConfig* item : GetByPriority()) {
        // Only offers for players who run out of moves never wait for a free place, because they don't appear on the map.
        if (usedPlaces >= freePlaces && !item->IsForOutOfMoves()) continue;
        TSetting& setting = GetSetting(*item);
        if (setting.IsActive(*item) || setting.IsAvailable()) continue;
        const bool areAllPlacesFree = usedPlaces == 0 && freePlaces == maxItems;   // some offers never appear beside others
        if (!MeetsAllConditions(*item, setting, matchesOccasion, areAllPlacesFree)) continue;
        const bool hasNewVariant = !newNumericIds.insert(item->numericId).second;
        if (hasNewVariant) continue;
        madeAvailable.push_back({GetConfiguration().Keep(*item), &setting});
        setting.MakeAvailable();
        if (!needsPlace || needsPlace(*item)) ++usedPlaces;
    }
    return madeAvailable;
}

// Checks whether the player can get the item on this occasion. The conditions here are the same for offers and micro events.
// CanMakeAvailable() checks those that differ. It needs areAllPlacesFree, because some offers never appear beside others.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::MeetsAllConditions(const TConfig& item, TSetting& setting,
                                                              const OccasionFilter& matchesOccasion, bool areAllPlacesFree) {
    if (!item.IsValid() || !item.FitsSegmentation()) return false;
    const bool isRightOccasion = item.triggers && matchesOccasion(*item.triggers);
    if (!isRightOccasion) return false;
    const bool isPayer = GetPlayer().GetSettings().GetIsPayer();
    if (item.triggers->onlyNonPayers == true && isPayer) return false;
    return CanMakeAvailable(item, setting, areAllPlacesFree);
}

// Returns the items that the player has, those with the highest priority first. Some are running, and the others start later. The
// map has room for `maxItems` buttons. When it is full, further running items are left out, except offers for players who run out
// of moves: these offers appear in levels.
template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::GetActiveOrAvailable() -> Items {
    Items items;
    if (!HasItems()) return items;
    int buttonCount = 0;
    for (const TConfig* item : GetByPriority()) {
        TSetting& setting = GetSetting(*item);
        const bool isRunning = setting.IsActive(*item);
        if (!isRunning && !setting.IsAvailable()) continue;
        const bool isMapFull = buttonCount >= maxItems;
        if (isRunning && isMapFull && !item->IsForOutOfMoves()) continue;
        if (isRunning && HasButtonOnMap(*item)) ++buttonCount;
        items.push_back(GetItem(*item));
    }
    return items;
}

// Items with the same numericId are variants of each other.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::HadAnotherVariant(const TConfig& item) {
    return std::ranges::any_of(GetAllItems(), [&](const TConfig& other) {
        return other.numericId == item.numericId && other.variantId != item.variantId && HasSetting(other) &&
               FindOrCreateSetting(other).ActivatedBefore();
    });
}

// TriggerItems contain both offers and micro events. Returns those that belong to this manager.
template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::SelectOwnKind(const TriggerItems& items) -> Items {
    Items ownItems;
    for (const auto& [item, setting] : items) {
        const auto ownItem = std::dynamic_pointer_cast<const TConfig>(item);
        if (ownItem) ownItems.emplace_back(ownItem, static_cast<TSetting*>(setting));
    }
    return ownItems;
}

// Tells whether the item's popup may open now. If the item is already running, the popup is only a reminder.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::CanOpenPopup(const Item& entry, Placements placement) {
    const auto& [item, setting] = entry;
    if (!IsReadyToShow(*item)) return false;
    const bool isReminder = setting->IsActive(*item);
    if (!isReminder) return true;
    if (!setting->CanShowReminder(*item, placement)) return false;   // the last reminder was only a short time ago
    return !OpensOnlyOnce(*item) || IsUnreadMessage(entry);   // messages open again until the player has read them
}

// The configuration says in which parts of the game (`placement`) an item's popup may open, for example in the shop. Messages that
// the player hasn't read yet open everywhere.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::AllowsPopupIn(const Item& entry, Placements placement) {
    const auto& [item, setting] = entry;
    const bool isOpenMessage = setting->IsActive(*item) && OpensOnlyOnce(*item) && IsUnreadMessage(entry);
    return isOpenMessage || item->IsValidPlacement(placement);
}

// Returns the items that the player already had before `newItems`. Leaves out those in `justShown`, but only if their popup has
// really opened: a popup doesn't open while the player is busy.
template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::GetOlderItems(const Items& newItems, const Items& justShown) -> Items {
    const auto contains = [](const Items& items, const Item& item) {
        return std::ranges::any_of(items, [&](const Item& each) { return each.config->GetKey() == item.config->GetKey(); });
    };
    Items olderItems = GetActiveOrAvailable();
    std::erase_if(olderItems, [&](const Item& item) {
        const bool hasPopupOpened = item.setting->IsActive(*item.config);   // the popup starts the item
        return contains(newItems, item) || (contains(justShown, item) && hasPopupOpened);
    });
    return olderItems;
}

// Queues the popups that are due. New items come first, and their popups open in every part of the game. Those of older items only
// open where the configuration allows it.
template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::QueueDuePopups(const TriggerItems& madeAvailable, Placements placement,
                                                          const TriggerItems& justShown, CommandList& itemsCommands) {
    if (!HasItems()) return;
    const Items newItems = SelectOwnKind(madeAvailable);
    const Items olderItems = GetOlderItems(newItems, SelectOwnKind(justShown));
    Items toShow;
    for (const Item& item : newItems) {
        if (CanOpenPopup(item, placement)) toShow.push_back(item);
    }
    for (const Item& item : olderItems) {
        const bool canOpenHere = CanOpenPopup(item, placement) && AllowsPopupIn(item, placement);
        if (!canOpenHere) continue;
        const bool isCooldownOver = item.setting->CanShowPopup(*item.config, placement);
        if (isCooldownOver) toShow.push_back(item);
    }

    const auto usedPlaces = std::ranges::count_if(olderItems, [&](const Item& item) {
        return item.setting->IsActive(*item.config) && HasButtonOnMap(*item.config);
    });
    const int freePlaces = std::clamp(maxItems - static_cast<int>(usedPlaces), 0, maxItems);
    std::vector<std::shared_ptr<const TConfig>> startingItems;   // StartOrRemind() adds each new item that takes a free place
    for (const Item& item : toShow) StartOrRemind(item, placement, itemsCommands, startingItems, freePlaces);
}

template <class TConfig, class TSetting>
CommandDelegate BaseEventsManager<TConfig, TSetting>::OnPreShowing(const Addressable&, const PopupData&) {
    return Commands::None();
}

// Opens the popup of an offer or a micro event, which usually starts the item. If the player doesn't see the popup, for example
// because another popup has replaced it, the item is due again later.
template <class TConfig, class TSetting>
CommandDelegate BaseEventsManager<TConfig, TSetting>::ShowPopup(const Item& item, const PopupData& data) {
    const auto isSeen = std::make_shared<bool>(false);
    data->onSeen = [isSeen] { *isSeen = true; };
    const auto scheduleNextPopup = [item, isSeen, wasRunning = item.setting->IsRunning()] {
        const auto& [config, setting] = item;
        if (*isSeen) {
            setting->UpdateReminderTime(*config);
        } else {
            setting->Postpone(wasRunning);   // if the item has only started with this popup, undoes the start
        }
    };
    return Commands::Sequence(LoadArtAndOpen(GetAddressable(*item.config), ShowItemPopup(*item.config, data), data),
                              Commands::Do(scheduleNextPopup));
}

// The popups of offers and small events have their own pictures (`art`). This function loads the pictures, and then opens the
// popup. If loading fails, the popup opens nevertheless, because it also starts the offer or event.
template <class TConfig, class TSetting>
CommandDelegate BaseEventsManager<TConfig, TSetting>::LoadArtAndOpen(const Addressable& art, CommandDelegate openPopup,
                                                                     const PopupData& data) {
    if (!art) return Commands::None();   // if no pictures are configured, there is no popup, either
    const auto isLoading = std::make_shared<bool>(true);
    DataFramework::Get<AddressableManager>()->PreWarmAssets({art}, [=](bool /*areAllLoaded*/) { *isLoading = false; });
    CommandDelegate loadLayout = OnPreShowing(art, data);   // some offers also have their own layout
    return Commands::Sequence(Commands::WaitWhile([=] { return *isLoading; }), std::move(loadLayout), std::move(openPopup));
}

template class BaseEventsManager<CorvexOffer, OfferSetting>;
template class BaseEventsManager<MicroEvent, MicroEventSetting>;

}  // namespace Corvex
