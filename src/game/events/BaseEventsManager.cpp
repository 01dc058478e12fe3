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

template <class TConfig, class TSetting>
BaseEventsManager<TConfig, TSetting>::BaseEventsManager(int maxItems, TriggerManager& triggersManager,
                                                        std::unique_ptr<AddressableCache> cache)
    : maxItems(maxItems), triggersManager(triggersManager), cache(std::move(cache)) {}

// Counts how many popups show the item's art. ReleaseUnusedItemsAssets() doesn't unload it while there are any. Also keeps the
// manager alive, because the destructor counts down in it.
template <class TConfig, class TSetting>
BaseEventsManager<TConfig, TSetting>::ShownSkin::ShownSkin(BaseEventsManager& manager, const TConfig& item)
    : managerOwner(Engine::Hold(&manager.triggersManager)), manager(manager) {
    if (const Addressable art = manager.GetAddressable(item)) address = art->GetAddress();
    ++manager.shownSkins[address];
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

// Runs on each occasion on which items can appear, for example when the player opens the shop. Ends items that are over, and then
// makes new ones available, as long as there are free places. `madeAvailableBefore` are the results of earlier calls on the same
// occasion. Those items use up places, too.
template <class TConfig, class TSetting>
TriggerItems BaseEventsManager<TConfig, TSetting>::UpdateAvailableItems(const OccasionFilter& matchesOccasion,
                                                                        const TriggerItems& madeAvailableBefore) {
    if (!HasItems()) return {};
    AddressableCache::Items all, available;
    for (const TConfig& item : GetAllItems()) {
        all.push_back(&item);
        if (HasSetting(item) && GetSetting(item).IsAvailable()) available.push_back(&item);
    }
    cache->Prepare(all, available);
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

// Gives the player new items that may appear on this occasion. They start later, usually when their popup opens.
template <class TConfig, class TSetting>
TriggerItems BaseEventsManager<TConfig, TSetting>::MakeAvailable(
    int limit, const OccasionFilter& matchesOccasion, const std::function<bool(const TConfig& item)>& usesLimit) {
    TriggerItems madeAvailable;
    std::set<int> usedNumericIds;   // items with the same numericId are variants, and only one of them becomes available
    int count = 0;
    for (const TConfig* item : GetByPriority()) {
        if (count >= limit && !item->IsImmediate()) continue;   // immediate offers ignore the limit
        TSetting& setting = GetSetting(*item);
        if (setting.IsActive(*item) || setting.IsAvailable()) continue;
        const bool areAllPlacesFree = count == 0 && limit == maxItems;   // some offers never appear beside others
        if (!MeetsAllConditions(*item, setting, matchesOccasion, areAllPlacesFree)) continue;
        const bool isFirstVariant = usedNumericIds.insert(item->numericId).second;
        if (!isFirstVariant) continue;
        madeAvailable.push_back({GetConfiguration().Keep(*item), &setting});
        setting.MakeAvailable();
        if (!usesLimit || usesLimit(*item)) ++count;
    }
    return madeAvailable;
}

// Checks whether the player can get the item on this occasion. The conditions here are the same for offers and micro events.
// CanMakeAvailable() checks those that differ. It needs areAllPlacesFree, because some offers never appear beside others.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::MeetsAllConditions(const TConfig& item, TSetting& setting,
                                                              const OccasionFilter& matchesOccasion, bool areAllPlacesFree) {
    if (!item.IsValid() || !item.FitsSegmentation()) return false;
    if (!matchesOccasion || !item.triggers || !matchesOccasion(*item.triggers)) return false;
    const bool isPayer = GetPlayer().GetSettings().GetIsPayer();
    if (item.triggers->onlyNonPayers == true && isPayer) return false;
    return CanMakeAvailable(item, setting, areAllPlacesFree);
}

// Returns the items that are running, and those that are available but haven't started yet. When maxItems running ones have been
// counted, the list is full for all others that are running, even if they wouldn't count. Only immediate offers are always added,
// because they don't appear on the map, but when the player runs out of moves.
template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::GetActiveOrAvailable() -> Items {
    Items items;
    if (!HasItems()) return items;
    int countedItems = 0;
    for (const TConfig* item : GetByPriority()) {
        TSetting& setting = GetSetting(*item);
        if (setting.IsActive(*item)) {
            if (countedItems >= maxItems && !item->IsImmediate()) continue;
            if (CountsTowardsLimit(*item)) ++countedItems;
        } else if (!setting.IsAvailable()) {
            continue;
        }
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
auto BaseEventsManager<TConfig, TSetting>::SelectOwn(const TriggerItems& items) -> Items {
    Items ownItems;
    for (const auto& [item, setting] : items) {
        const auto ownItem = std::dynamic_pointer_cast<const TConfig>(item);
        if (ownItem) ownItems.emplace_back(ownItem, static_cast<TSetting*>(setting));
    }
    return ownItems;
}

// Tells whether the item's popup may open now. If the item is already running, the popup is only a reminder.
template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::CanShow(const Item& entry, Placements placement, bool ignorePlacement) {
    const auto& [item, setting] = entry;
    const bool isReminder = setting->IsActive(*item);
    if (isReminder && !setting->CanShowReminder(*item, placement)) return false;
    if (!IsReadyToShow(*item)) return false;
    const bool opensOnlyOnce = item->placement.popup.reminder.onMenuOnce == true;
    if (isReminder && opensOnlyOnce) {
        // The only exception is a micro event without icon and goal. That is a message, which opens on every occasion until the
        // player has read it, even if it isn't configured for this placement.
        if constexpr (std::same_as<TConfig, MicroEvent>) {
            return !item->showIcon && !item->goal && !setting->GetInteracted().GetValue();
        } else {
            return false;
        }
    }
    return ignorePlacement || item->IsValidPlacement(placement);
}

// Decides which popups open on this occasion, and in which order. `activatedItems` come first: they have just become available, and
// appear even if they aren't configured for this placement. Items that the player already has follow, except for `itemsToSkip`,
// which were shown a moment ago.
template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::TryActivate(const TriggerItems& activatedItems, Placements placement,
                                                       const TriggerItems& itemsToSkip, CommandList& itemsCommands) {
    if (!HasItems()) return;
    const auto contains = [](const Items& items, const Item& item) {
        return std::ranges::any_of(items, [&](const Item& each) { return each.config->GetKey() == item.config->GetKey(); });
    };
    const auto isRunning = [](const Item& item) { return item.setting->IsActive(*item.config); };
    Items toShow = SelectOwn(activatedItems);
    Items skipped = SelectOwn(itemsToSkip);
    std::erase_if(skipped, std::not_fn(isRunning));   // items that haven't started are due again, because their popup hasn't opened
    Items others = GetActiveOrAvailable();
    std::erase_if(others, [&](const Item& item) { return contains(toShow, item) || contains(skipped, item); });

    const auto usedPlaces = std::ranges::count_if(others, [&](const Item& item) {
        return isRunning(item) && CountsTowardsLimit(*item.config);
    });
    const int freePlaces = std::clamp(maxItems - static_cast<int>(usedPlaces), 0, maxItems);

    std::erase_if(toShow, [&](const Item& item) { return !CanShow(item, placement, /*ignorePlacement=*/true); });
    std::ranges::copy_if(others, std::back_inserter(toShow), [&](const Item& item) {   // CanShowPopup() checks the popup's cooldown
        return CanShow(item, placement, /*ignorePlacement=*/false) && item.setting->CanShowPopup(*item.config, placement);
    });

    std::vector<std::shared_ptr<const TConfig>> newItems;   // ActivateOrQueue() adds those that use one of the free places
    for (const Item& item : toShow) ActivateOrQueue(item, placement, itemsCommands, newItems, freePlaces);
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

// Items without art don't open a popup. If their art can't be loaded, the popup opens nevertheless.
template <class TConfig, class TSetting>
CommandDelegate BaseEventsManager<TConfig, TSetting>::LoadArtAndOpen(const Addressable& art, CommandDelegate openPopup,
                                                                     const PopupData& data) {
    if (!art) return Commands::None();
    const auto hasFinished = std::make_shared<bool>(false);
    DataFramework::Get<AddressableManager>()->PreWarmAssets({art}, [=](bool /*areAllLoaded*/) { *hasFinished = true; });
    return Commands::Sequence(Commands::WaitWhile([=] { return !*hasFinished; }), OnPreShowing(art, data), std::move(openPopup));
}

template class BaseEventsManager<CorvexOffer, OfferSetting>;
template class BaseEventsManager<MicroEvent, MicroEventSetting>;

}  // namespace Corvex
