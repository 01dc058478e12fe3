#include "game/events/BaseEventsManager.h"

#include <algorithm>
#include <tuple>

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

template <class TConfig, class TSetting>
BaseEventsManager<TConfig, TSetting>::ShownSkin::ShownSkin(BaseEventsManager& manager, const TConfig& item)
    : triggers(Engine::Hold(&manager.triggersManager)), manager(manager) {
    if (const Addressable art = manager.GetAddressable(item)) address = art->GetAddress();
    ++manager.shownSkins[address];
}

template <class TConfig, class TSetting>
TSetting& BaseEventsManager<TConfig, TSetting>::GetSetting(const TConfig& item) {
    TSetting& setting = GetSettingInternal(item);
    if (!setting.IsAssigned()) setting.Assign(item);
    return setting;
}

template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::Keep(const TConfig& item) -> Item {
    return {GetConfiguration().Keep(item), &GetSetting(item)};
}

template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::GetActive() -> Items {
    Items active;
    if (AnyItemsAvailable()) FillActive(active);
    return active;
}

template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::Cache(const std::function<Addressable(const TConfig& item)>& get) {
    for (const auto& [item, setting] : GetActive()) {
        const Addressable addressable = get(*item);
        if (addressable && !cache->IsCached(addressable)) cache->Cache(addressable);
    }
}

template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::GetDynamicAddressesToStay(std::set<std::string>& addresses) {
    if (!AnyItemsAvailable()) return;
    for (const TConfig& item : GetItemsSource()) {
        if (!HasSetting(item) || !GetSetting(item).IsAvailable()) continue;
        const Addressable art = GetAddressable(item);
        if (art) std::ranges::copy(art->GetAssetAddresses(), std::inserter(addresses, addresses.end()));
    }
}

template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::EndItems(ItemEndReason endReason) {
    if (!AnyItemsAvailable()) return;
    GetPlayer().GetProgress().GetEndedRuns().RemoveFutureRuns();
    for (const TConfig& item : GetItemsSource()) {
        GetSetting(item).ResumeIfPossible(item);
        GetSetting(item).DeactivateIfPossible(item, false, {}, endReason);
    }
    ReleaseUnusedItemsAssets();
}

template <class TConfig, class TSetting>
TriggerItems BaseEventsManager<TConfig, TSetting>::UpdateAvailableItems(const Trigger& trigger,
                                                                        const TriggerItems& mustBeAlreadyActivated) {
    if (!AnyItemsAvailable()) return {};
    AddressableCache::Items all, available;
    for (const TConfig& item : GetItemsSource()) {
        all.push_back(&item);
        if (HasSetting(item) && GetSetting(item).IsAvailable()) available.push_back(&item);
    }
    cache->Prepare(all, available);
    EndItems(ItemEndReason::Expired);
    return MakeItemsAvailable(trigger, mustBeAlreadyActivated);
}

template <class TConfig, class TSetting>
std::vector<const TConfig*> BaseEventsManager<TConfig, TSetting>::GetByPriority() const {
    std::vector<const TConfig*> items;
    for (const TConfig& item : GetItemsSource()) items.push_back(&item);
    std::ranges::sort(items, [](const TConfig* a, const TConfig* b) {  // equal items keep the order of the configuration
        return std::tuple(b->numericId, b->variantId, a) < std::tuple(a->numericId, a->variantId, b);
    });
    return items;
}

template <class TConfig, class TSetting>
TriggerItems BaseEventsManager<TConfig, TSetting>::MakeAvailable(
    int limit, const Trigger& trigger, const std::function<bool(const TConfig& item)>& counts) {
    TriggerItems made;
    std::set<int> numbers;
    int count = 0;
    for (const TConfig* item : GetByPriority()) {
        if (count >= limit && !item->IsImmediate()) continue;
        TSetting& setting = GetSetting(*item);
        if (setting.IsActive(*item) || setting.IsAvailable()) continue;
        if (!CanBeMadeAvailable(*item, setting, trigger, count, limit)) continue;
        if (!numbers.insert(item->numericId).second) continue;
        made.push_back(Keep(*item));
        setting.MakeAvailable();
        if (!counts || counts(*item)) ++count;
    }
    return made;
}

template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::CanBeMadeAvailable(const TConfig& item, TSetting& setting,
                                                              const Trigger& trigger, int count, int limit) {
    if (!item.IsValid() || !item.FitsSegmentation()) return false;
    if (!trigger || !item.triggers || !trigger(*item.triggers)) return false;
    const bool isPayer = GetPlayer().GetSettings().GetIsPayer();
    if (item.triggers->onlyNonPayers == true && isPayer) return false;
    return CanMakeAvailable(item, setting, count, limit);
}

template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::GetActiveOrAvailable() -> Items {
    Items items;
    if (!AnyItemsAvailable()) return items;
    int running = 0;
    for (const TConfig* item : GetByPriority()) {
        TSetting& setting = GetSetting(*item);
        if (setting.IsActive(*item)) {
            if (running >= maxItems && !item->IsImmediate()) continue;
            running += ShouldCountForActive(*item);
        } else if (!setting.IsAvailable()) {
            continue;
        }
        items.push_back(Keep(*item));
    }
    return items;
}

template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::HadAnotherVariant(const TConfig& item) {
    return std::ranges::any_of(GetItemsSource(), [&](const TConfig& other) {
        return other.numericId == item.numericId && other.variantId != item.variantId && HasSetting(other) &&
               GetSettingInternal(other).ActivatedBefore();
    });
}

// Returns the items that are of type TConfig.
template <class TConfig, class TSetting>
auto BaseEventsManager<TConfig, TSetting>::Select(const TriggerItems& items) -> Items {
    Items selected;
    for (const auto& [item, setting] : items) {
        const auto own = std::dynamic_pointer_cast<const TConfig>(item);
        if (own) selected.emplace_back(own, static_cast<TSetting*>(setting));
    }
    return selected;
}

template <class TConfig, class TSetting>
bool BaseEventsManager<TConfig, TSetting>::CanShow(const Item& entry, Placements placement, bool skipPlacement) {
    const auto& [item, setting] = entry;
    const bool isActive = setting->IsActive(*item);
    if ((isActive && !setting->CanShowReminder(*item, placement)) || !CanShowItemAdditionalCheck(*item)) return false;
    if (item->placement.popup.reminder.onMenuOnce == true && isActive) {
        // A micro event without icon and goal is only a message. It is shown until the player has read it.
        if constexpr (std::same_as<TConfig, MicroEvent>) {
            return !item->showIcon && !item->goal && !setting->GetInteracted().GetValue();
        } else {
            return false;
        }
    }
    return skipPlacement || item->IsValidPlacement(placement);
}

template <class TConfig, class TSetting>
void BaseEventsManager<TConfig, TSetting>::TryActivate(const TriggerItems& activatedItems, Placements placement,
                                                       const TriggerItems& itemsToSkip, CommandList& itemsCommands) {
    if (!AnyItemsAvailable()) return;
    const auto hasKeyOf = [](const Items& items, const Item& item) {
        return std::ranges::any_of(items, [&](const Item& of) { return of.first->GetKey() == item.first->GetKey(); });
    };
    Items skipped = Select(itemsToSkip);
    std::erase_if(skipped, [](const Item& item) { return !item.second->IsActive(*item.first); });
    Items toShow = Select(activatedItems);
    Items candidates = GetActiveOrAvailable();
    std::erase_if(candidates, [&](const Item& item) { return hasKeyOf(toShow, item) || hasKeyOf(skipped, item); });

    const auto running = std::ranges::count_if(candidates, [&](const Item& item) {
        return item.second->IsActive(*item.first) && ShouldCountForActive(*item.first);
    });
    const int maxAvailableToShow = std::clamp(maxItems - static_cast<int>(running), 0, maxItems);

    // Show the items that have just become available first, even if they aren't configured for this placement.
    std::erase_if(toShow, [&](const Item& item) { return !CanShow(item, placement, true); });
    std::ranges::copy_if(candidates, std::back_inserter(toShow), [&](const Item& item) {
        return CanShow(item, placement, false) && item.second->CanShowPopup(*item.first, placement);
    });

    int activatedToShow = 0;
    std::vector<std::shared_ptr<const TConfig>> justActivated;
    for (const Item& item : toShow) {
        const int shown = ProcessActivation(item, placement, itemsCommands, activatedToShow, maxAvailableToShow, justActivated);
        if (shown != activatedToShow) justActivated.push_back(item.first);
        activatedToShow = shown;
    }
}

template <class TConfig, class TSetting>
CommandDelegate BaseEventsManager<TConfig, TSetting>::OnPreShowing(const Addressable&, const PopupData&) {
    return Commands::None();
}

template <class TConfig, class TSetting>
CommandDelegate BaseEventsManager<TConfig, TSetting>::ShowPopup(const Item& item, const PopupData& data,
                                                                bool forceShow) {
    const auto isSeen = std::make_shared<bool>(false);
    data->onSeen = [isSeen] { *isSeen = true; };
    // If the player hasn't seen the popup, for example because another popup has replaced it, the item is due again later.
    const auto settle = [item, isSeen, wasRunning = item.second->IsRunning()] {
        *isSeen ? item.second->UpdateReminderTime(*item.first) : item.second->Postpone(wasRunning);
    };
    return Commands::Sequence(
        PrewarmAssetsAndContinueWith(GetAddressable(*item.first), ShowItemPopup(*item.first, data, forceShow), data),
        Commands::Do(settle));
}

template <class TConfig, class TSetting>
CommandDelegate BaseEventsManager<TConfig, TSetting>::PrewarmAssetsAndContinueWith(const Addressable& addressable,
                                                                                   PopupCommand command,
                                                                                   const PopupData& data) {
    if (!addressable) return Commands::None();
    const auto isReady = std::make_shared<bool>(false);
    DataFramework::Get<AddressableManager>()->PreWarmAssets({addressable}, [=](bool) { *isReady = true; });
    return Commands::Sequence(Commands::WaitWhile([=] { return !*isReady; }), OnPreShowing(addressable, data),
                              std::move(command));
}

template class BaseEventsManager<CorvexOffer, OfferSetting>;
template class BaseEventsManager<MicroEvent, MicroEventSetting>;

}  // namespace Corvex
