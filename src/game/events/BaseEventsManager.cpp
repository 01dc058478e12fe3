#include "game/events/BaseEventsManager.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/content/AddressableManager.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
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

// Players only get a new item if its art is on the device. Starts to check that for the art of all running items, because new items
// can have the same art.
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

template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::EndItems(ItemEndReason endReason) {
    if (!HasItems()) return;
    for (const TConfig& item : GetAllItems()) {
        GetSetting(item).DeactivateIfPossible(item, /*force=*/false, /*placement=*/{}, endReason);
    }
    ReleaseUnusedItemsAssets();
}

// Offers and small events ("items") only appear on certain occasions, for example when the player opens the shop. On each occasion,
// this function ends old items, and then gives the player new ones, which it returns. The player can only have a few at a time.
// Those in `madeAvailableBefore` count, too: earlier calls on the same occasion have returned them.
template <class TConfig, class TSetting>
TriggerItems BaseEventsManager<TConfig, TSetting>::UpdateAvailableItems(const OccasionFilter& matchesOccasion,
                                                                        const TriggerItems& madeAvailableBefore) {
    if (!HasItems()) return {};
    UpdateArtOnDevice();   // downloads the pictures of items that start soon
    EndItems(ItemEndReason::Expired);
    return MakeItemsAvailable(matchesOccasion, madeAvailableBefore);
}

// Downloads the pictures of offers and small events ("items") that start soon, and deletes those of old items.
template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::UpdateArtOnDevice() {
    AddressableCache::Items all, available;   // available: the player has these, so their pictures stay
    for (const TConfig& item : GetAllItems()) {
        all.push_back(&item);
        if (HasSetting(item) && GetSetting(item).IsAvailable()) available.push_back(&item);
    }
    cache->DownloadAndDeleteArt(all, available);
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

// Gives the player new offers or small events ("items") that may appear on this occasion, and returns them. They start later,
// usually when their popup opens. The map only has a few places for the buttons of items, so there are no more new items when all
// `freePlaces` are taken. `needsPlace` tells whether an item takes a place. If it is empty, all of them do.
template <class TConfig, class TSetting>
TriggerItems BaseEventsManager<TConfig, TSetting>::MakeAvailable(
    int freePlaces, const OccasionFilter& matchesOccasion, const std::function<bool(const TConfig& item)>& needsPlace) {
    TriggerItems madeAvailable;
    std::set<int> newNumericIds;
    int usedPlaces = 0;
    for (const TConfig* item : GetByPriority()) {
        const bool isMapFull = usedPlaces >= freePlaces;
        if (isMapFull && !item->IsForOutOfMoves()) continue;   // offers for players who run out of moves appear in levels
        TSetting& setting = GetSetting(*item);
        const bool hasItem = setting.IsActive(*item) || setting.IsAvailable();
        if (hasItem) continue;
        const bool areAllPlacesFree = usedPlaces == 0 && freePlaces == maxItems;   // some offers never appear beside others
        if (!MeetsAllConditions(*item, setting, matchesOccasion, areAllPlacesFree)) continue;
        // Items with the same numericId are variants of each other. The player gets only one of them.
        if (newNumericIds.contains(item->numericId)) continue;
        newNumericIds.insert(item->numericId);
        madeAvailable.push_back({GetConfiguration().Keep(*item), &setting});   // Keep(): outlives a reload of the configuration
        setting.MakeAvailable();
        if (!needsPlace || needsPlace(*item)) ++usedPlaces;
    }
    return madeAvailable;
}

// Returns true if the player can get this offer or small event ("item") now. The configuration says on which occasions an item can
// appear, for example when the player opens the shop, and for which players. `areAllPlacesFree` is true if the player has no other
// items, because some offers only appear alone.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::MeetsAllConditions(const TConfig& item, TSetting& setting,
                                                              const OccasionFilter& matchesOccasion, bool areAllPlacesFree) {
    if (!item.IsValid() || !item.FitsSegmentation()) return false;
    const bool isRightOccasion = item.triggers && matchesOccasion(*item.triggers);
    if (!isRightOccasion) return false;
    const bool isPayer = GetPlayer().GetSettings().GetIsPayer();
    if (item.triggers->onlyNonPayers == true && isPayer) return false;
    return CanMakeAvailable(item, setting, areAllPlacesFree);   // further conditions, which differ for offers and events
}

// Returns the offers or small events ("items") that the player has, the most important first. Some are running, and the others
// start later. The map only has room for the buttons of `maxItems` running items. When it is full, all less important running items
// are left out, even those without a button. So the player gets no more reminders of them.
template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::GetActiveOrAvailable() -> Items {
    Items items;
    if (!HasItems()) return items;
    int buttonCount = 0;
    for (const TConfig* item : GetByPriority()) {
        TSetting& setting = GetSetting(*item);
        if (setting.IsActive(*item)) {
            const bool isMapFull = buttonCount >= maxItems;
            if (isMapFull && !item->IsForOutOfMoves()) continue;   // offers for players who run out of moves appear in levels
            if (HasButtonOnMap(*item)) ++buttonCount;
            items.push_back(GetItem(*item));
        } else if (setting.IsAvailable()) {   // starts later
            items.push_back(GetItem(*item));
        }
    }
    return items;
}

// Some offers and small events ("items") exist in several variants, which share a numericId. Usually, each player only gets one of
// them. Returns true if the player has already had a variant other than this one.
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

// Offers and small events ("items") start when their popup opens. Later, the popup can open again to remind the player of the item.
// Returns true if it can open now, either to start the item or as a reminder. `placement` is the current part of the game.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::CanOpenPopup(const Item& entry, Placements placement) {
    const auto& [item, setting] = entry;
    if (!IsReadyToShow(*item)) return false;   // for example, the prices of an offer aren't known yet
    const bool isReminder = setting->IsActive(*item);
    if (!isReminder) return true;
    if (!setting->CanShowReminder(*item, placement)) return false;   // the last reminder was only a short time ago
    // Some items never remind the player. But some of these are only a message, without a task or a button on the map. A message
    // opens again until the player has read it.
    return !OpensOnlyOnce(*item) || IsUnreadMessage(entry);
}

// The configuration says in which parts of the game (`placement`) an item's popup may open, for example in the shop. There is one
// exception: some items are only a message, which should open once. If the player has closed it without reading it, it opens again
// in any part of the game.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::AllowsPopupIn(const Item& entry, Placements placement) {
    const auto& [item, setting] = entry;
    const bool wasShown = setting->IsActive(*item);   // an item starts when its popup opens
    const bool isMissedMessage = wasShown && OpensOnlyOnce(*item) && IsUnreadMessage(entry);
    return isMissedMessage || item->IsValidPlacement(placement);
}

// Returns the offers or small events ("items") that the player already had before they got `newItems`. The game has tried to show
// those in `triedBefore` a moment ago. Leaves them out if their popup has really opened.
template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::GetOlderItems(const Items& newItems, const Items& triedBefore) -> Items {
    const auto contains = [](const Items& items, const Item& item) {
        return std::ranges::any_of(items, [&](const Item& each) { return each.config->GetKey() == item.config->GetKey(); });
    };
    Items olderItems;
    for (const Item& item : GetActiveOrAvailable()) {
        const bool hasStarted = item.setting->IsActive(*item.config);
        const bool wasJustShown = contains(triedBefore, item) && hasStarted;   // an item starts when its popup opens
        if (!contains(newItems, item) && !wasJustShown) olderItems.push_back(item);
    }
    return olderItems;
}

// Decides which popups of offers or small events ("items") open now, and adds commands to `itemsCommands` that open them. New items
// come first. After them, the popups of older items remind the player. Leaves out items that were shown a moment ago (`justShown`).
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
        if (IsOlderItemDue(item, placement)) toShow.push_back(item);
    }
    // The map has few places for the buttons of items. Each new item that takes one is added to `startingItems`. When there are no
    // free places left, StartOrRemind() starts no more items that need one.
    const int freePlaces = CountFreePlaces(olderItems);
    std::vector<std::shared_ptr<const TConfig>> startingItems;
    for (const Item& item : toShow) StartOrRemind(item, placement, itemsCommands, startingItems, freePlaces);
}

// Returns true if the popup of an older offer or small event opens now. The configuration says in which parts of the game the popup
// may open, and how long it can't open again after that. New offers and events ignore these two rules.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::IsOlderItemDue(const Item& entry, Placements placement) {
    if (!CanOpenPopup(entry, placement) || !AllowsPopupIn(entry, placement)) return false;
    // There are two pauses, which the configuration sets separately. CanOpenPopup() has already checked the one between reminders.
    const bool isPopupPauseOver = entry.setting->CanShowPopup(*entry.config, placement);
    return isPopupPauseOver;
}

// Returns how many buttons of new offers or small events still fit on the map.
template <class TConfig, class TSetting>
int BaseEventsManager<TConfig, TSetting>::CountFreePlaces(const Items& olderItems) const {
    const auto usedPlaces = std::ranges::count_if(olderItems, [&](const Item& item) {
        return item.setting->IsActive(*item.config) && HasButtonOnMap(*item.config);
    });
    return std::clamp(maxItems - static_cast<int>(usedPlaces), 0, maxItems);
}

template <class TConfig, class TSetting>
CommandDelegate BaseEventsManager<TConfig, TSetting>::OnPreShowing(const Addressable&, const PopupData&) {
    return Commands::None();
}

// Opens the popup of an offer or a small event ("item"). The item starts when its popup opens for the first time. Later, the popup
// reminds the player of the item.
template <class TConfig, class TSetting>
CommandDelegate BaseEventsManager<TConfig, TSetting>::ShowPopup(const Item& item, const PopupData& data) {
    const auto isSeen = std::make_shared<bool>(false);
    data->onSeen = [isSeen] { *isSeen = true; };   // the popup calls this
    const auto scheduleNextPopup = [item, isSeen, wasRunning = item.setting->IsRunning()] {
        const auto& [config, setting] = item;
        if (*isSeen) {
            setting->UpdateReminderTime(*config);
        } else {
            // The player hasn't seen the popup, for example because another one has replaced it. So it opens again later. If the
            // item has only just started, this also undoes the start.
            setting->Postpone(wasRunning);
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
