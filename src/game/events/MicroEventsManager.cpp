#include "game/events/MicroEventsManager.h"

#include <algorithm>
#include <set>

#include "engine/core/Clock.h"
#include "engine/text/Text.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/AddressableManager.h"
#include "game/content/EventAddressables.h"
#include "game/events/TriggerManager.h"
#include "game/events/microevents/PopupMicroEvent.h"
#include "game/events/microevents/WatermarkUI.h"
#include "game/events/offers/IUpdatableContent.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

namespace {

MicroEventsSetting& GetSettings() { return GetPlayer().GetSettings().GetMicroEvents(); }

Addressable GetArt(const std::string& skin) {
    return skin.find_first_not_of(' ') == skin.npos ? nullptr : std::make_shared<MicroEventAddressable>(skin);
}

std::shared_ptr<MicroEventInfoAddressable> GetInfoArt(const MicroEvent& microEvent) {
    const std::string address = MicroEventsManager::GetInfoAddress(microEvent);
    return address.empty() ? nullptr : std::make_shared<MicroEventInfoAddressable>(address);
}

class MicroEventsCache : public AddressableCache {
protected:
    Addressable GetAddressable(const CorvexConfigurable& item) const override {
        return GetArt(static_cast<const MicroEvent&>(item).skin);
    }
    Addressables GetAllAddressable(const CorvexConfigurable& item) const override {
        const auto& microEvent = static_cast<const MicroEvent&>(item);
        Addressables all = {GetArt(microEvent.skin), GetInfoArt(microEvent)};
        if (microEvent.minTier > 0) all.push_back(GetArt(microEvent.upgradeSkin));
        std::erase(all, nullptr);
        return all;
    }
};

bool HasCommonEffect(const MicroEvent& one, const MicroEvent& other) {
    return std::ranges::any_of(one.effects, [&](const auto& entry) {
        return std::ranges::find(other.effects, entry.effect, &MicroEvent::EffectConfig::effect) != other.effects.end();
    });
}

bool IsForWatermarks(const MicroEvent& microEvent) {
    return microEvent.goal && microEvent.goal->goal == MicroEvent::Goal::CollectWatermarks;
}

}  // namespace

MicroEventsManager::MicroEventsManager(int maxItems, TriggerManager& triggersManager)
    : BaseEventsManager(maxItems, triggersManager, std::make_unique<MicroEventsCache>()) {}

// --- Records and states

bool MicroEventsManager::AnyItemsAvailable() const { return GetPlayer().IsInitialized() && !GetItemsSource().empty(); }
const std::vector<MicroEvent>& MicroEventsManager::GetItemsSource() const { return GetConfiguration().microEvents; }

MicroEventSetting& MicroEventsManager::GetSettingInternal(const MicroEvent& microEvent) { return GetSettings()[microEvent]; }
bool MicroEventsManager::HasSetting(const MicroEvent& microEvent) const { return GetSettings().Has(microEvent); }

Addressable MicroEventsManager::GetAddressable(const MicroEvent& microEvent) const {
    return GetArt(HasSetting(microEvent) ? microEvent.GetSkin(GetSettings()[microEvent]) : microEvent.skin);
}

bool MicroEventsManager::ShouldCountForActive(const MicroEvent& microEvent) const {
    return microEvent.showIcon && GetAddressable(microEvent);
}

void MicroEventsManager::FillActive(Items& items) {
    for (const MicroEvent& microEvent : GetItemsSource()) {
        if (GetSetting(microEvent).IsActive(microEvent) && microEvent.IsValid()) items.push_back(Keep(microEvent));
    }
}

// Tiles keep their watermarks after the goal was reached. So this returns the event until its end date, or until another event with
// watermarks starts.
const MicroEvent* MicroEventsManager::GetCurrentWatermarkEvent() {
    const Items active = GetActive();
    const auto running = std::ranges::find_if(active, [](const Item& item) { return IsForWatermarks(*item.first); });
    if (running != active.end()) {
        currentWatermarkEvent = running->first;
    } else if (currentWatermarkEvent && currentWatermarkEvent->GetEndTimestamp() <= Engine::Clock::GetUnixMilliseconds()) {
        currentWatermarkEvent = nullptr;
    }
    return currentWatermarkEvent.get();
}

// Returns the next event to announce in a notification. Skips events without a goal, events for other groups of players, and all
// steps of a chain except the first.
const MicroEvent* MicroEventsManager::GetFutureActiveEvent() const {
    if (!AnyItemsAvailable()) return nullptr;
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const MicroEvent* next = nullptr;
    for (const MicroEvent& microEvent : GetItemsSource()) {
        const std::int64_t start = microEvent.GetStartTimestamp();
        if (!microEvent.goal || microEvent.isChained || !microEvent.FitsSegmentation()) continue;
        if (start > now && (!next || start < next->GetStartTimestamp())) next = &microEvent;
    }
    return next;
}

// --- Chains

const MicroEvent* MicroEventsManager::GetNextStepInChain(const MicroEvent& microEvent) const {
    const auto& all = GetItemsSource();
    const auto next = std::ranges::find(all, microEvent.chainedME, &MicroEvent::id);
    return microEvent.chainedME.empty() || next == all.end() ? nullptr : &*next;
}

const MicroEvent* MicroEventsManager::GetStepBefore(const MicroEvent& microEvent) const {
    const auto& all = GetItemsSource();
    const auto before = std::ranges::find(all, microEvent.id, &MicroEvent::chainedME);
    return before == all.end() ? nullptr : &*before;
}

int MicroEventsManager::GetStep(const MicroEvent& microEvent, int& total) const {
    int before = 0, after = 0;
    for (const MicroEvent* step = GetNextStepInChain(microEvent); step && after < longestChain;
         step = GetNextStepInChain(*step)) {
        ++after;
    }
    for (const MicroEvent* step = GetStepBefore(microEvent); step && before < longestChain; step = GetStepBefore(*step)) ++before;
    total = before + after + 1;
    return before + 1;
}

// When a chain can start again, locks all of its steps except the first. One of them may still be unlocked from the last run.
void MicroEventsManager::LockOldSteps() {
    for (const MicroEvent& first : GetItemsSource()) {
        if (first.isChained || first.chainedME.empty() || !first.cooldown) continue;
        if (!GetSetting(first).ActivatedBefore() || !GetSetting(first).CanActivate(first)) continue;
        const MicroEvent* step = GetNextStepInChain(first);
        for (int i = 0; step && i < longestChain; ++i, step = GetNextStepInChain(*step)) {
            GetPlayer().GetSettings().GetSegmentation().RemoveChainedME(step->id);
            if (!GetSetting(*step).IsRunning()) GetSetting(*step).Postpone(false);
        }
    }
}

void MicroEventsManager::FillStep(Engine::Text& text, int step, int totalSteps) {
    text.SetEnabled(totalSteps >= 1);
    if (totalSteps >= 1) text.SetText(fmt::format("<size=150%><color=yellow>{}</color></size>/{}", step, totalSteps));
}

// --- Info pages

const std::vector<std::pair<MicroEvent::Goal, MicroEvent::InfoTags>>& MicroEventsManager::GetInfoTags() {
    static const auto make = [](std::string id, std::string addressable) {
        const std::string tag = "mc_v" + id.substr(1);
        return MicroEvent::InfoTags{id, std::move(addressable), "mc_infoTime", tag + "_info1", "mc_info2", "mc_info3", "mc_info4",
                                    tag + "_infoLast"};
    };
    static const std::vector<std::pair<MicroEvent::Goal, MicroEvent::InfoTags>> tags = {
        {MicroEvent::Goal::EarnGold, make("V1", "UrbanQuest")},
        {MicroEvent::Goal::EarnStars, make("V2", "StarCollector")},
        {MicroEvent::Goal::EarnSouvenirs, make("V3", "MagneticMemories")},
        {MicroEvent::Goal::CollectWatermarks, make("V4", "CollectorsEdition")},
    };
    return tags;
}

std::string MicroEventsManager::GetInfoAddress(const MicroEvent& microEvent) {
    if (IsForWatermarks(microEvent)) return microEvent.skin;
    if (!microEvent.infoId.empty() && microEvent.infoTags) return microEvent.infoTags->addressable;
    for (const auto& [goal, tags] : GetInfoTags()) {
        const bool fits =
            microEvent.infoId.empty() ? microEvent.goal && microEvent.goal->goal == goal : microEvent.infoId == tags.id;
        if (fits) return tags.addressable;
    }
    return {};
}

// --- Making events available

TriggerItems MicroEventsManager::MakeItemsAvailable(const Trigger& trigger, const TriggerItems& mustBeAlreadyActivated) {
    // Start to check whether the art of all micro events is on the device. The next call of this function uses the results.
    for (const MicroEvent& microEvent : GetItemsSource()) {
        IsCached(microEvent.skin);
    }
    LockOldSteps();
    const auto already = std::ranges::count_if(mustBeAlreadyActivated, [](const auto& item) {
        const auto* microEvent = dynamic_cast<const MicroEvent*>(item.first.get());
        return microEvent && microEvent->showIcon;
    });
    const auto running = std::ranges::count_if(GetActive(), [](const Item& item) { return item.first->showIcon; });
    const int limit = GetMaxItems() - static_cast<int>(running + already);
    if (limit <= 0) return {};
    TriggerItems items = MakeAvailable(limit, trigger, [](const MicroEvent& microEvent) { return microEvent.showIcon; });
    // Add events that became available on an earlier occasion, but haven't started yet.
    for (const auto& [microEvent, setting] : GetActiveOrAvailable()) {
        const auto isSame = [&](const auto& item) { return item.second == setting; };
        const bool isWaiting = !setting->IsRunning() && microEvent->triggers && trigger && trigger(*microEvent->triggers);
        if (isWaiting && std::ranges::none_of(items, isSame)) items.emplace_back(microEvent, setting);
    }
    return items;
}

bool MicroEventsManager::CanMakeAvailable(const MicroEvent& microEvent, MicroEventSetting& setting, int, int) {
    if (HadAnotherVariant(microEvent) || !setting.CanActivate(microEvent)) return false;
    for (const auto& [running, state] : GetActive()) {
        if (HasCommonEffect(microEvent, *running)) return false;
    }
    if (microEvent.isChained) {
        const auto& chained = GetPlayer().GetSettings().GetSegmentation().GetChainedMEId();
        if (std::ranges::find(chained, microEvent.id) == chained.end()) return false;
    }
    if (!microEvent.showPopup && !microEvent.showIcon) return true;
    return IsCached(microEvent.skin) && (microEvent.minTier <= 0 || IsCached(microEvent.upgradeSkin));
}

bool MicroEventsManager::IsCached(const std::string& skin) {
    const Addressable art = GetArt(skin);
    return art && (GetCache().IsCached(art) || GetCache().Cache(art));   // Cache() starts a new check for the next call
}

// --- Showing events

// Don't show an event whose end date has passed while it was waiting. It would end as soon as its popup opens.
bool MicroEventsManager::CanShowItemAdditionalCheck(const MicroEvent& microEvent) {
    return GetSetting(microEvent).IsActive(microEvent) || microEvent.IsInsideDateRange();
}

int MicroEventsManager::ProcessActivation(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                                          int activatedToShow, int maxAvailableToShow,
                                          const std::vector<std::shared_ptr<const MicroEvent>>& justActivated) {
    const auto& [microEvent, setting] = item;
    if (!setting->IsRunning()) {
        const auto excludes = [&](const auto& other) { return HasCommonEffect(*microEvent, *other); };
        const Items active = GetActive();
        if (std::ranges::any_of(justActivated, excludes) || std::ranges::any_of(active, excludes, &Item::first)) {
            return activatedToShow;
        }
        if (microEvent->showIcon && activatedToShow++ >= maxAvailableToShow) return activatedToShow - 1;
    }
    if (IsForWatermarks(*microEvent)) {
        itemsCommands.push_back(ActivateOnMap(item, placement));
    } else if (microEvent->showPopup) {
        const auto& shop = microEvent->placement.popup.reminder.shop;
        const bool forceShow = (placement == Placements::OpenShop && shop.open == true) ||
                               (placement == Placements::CloseShopNoBuy && shop.closeShopNoBuy == true);
        itemsCommands.push_back(Show(item, placement, forceShow, {}));
    } else {
        itemsCommands.push_back(Activate(item, placement));
    }
    return activatedToShow;
}

CommandEnumerator MicroEventsManager::Activate(Item item, Placements placement) {
    const auto& [microEvent, setting] = item;
    if (!setting->IsAvailable() || setting->IsRunning()) co_return;
    // Never run two events with the same effect. The other event may have started while this command was queued.
    const Items active = GetActive();
    if (std::ranges::any_of(active, [&](const Item& other) { return HasCommonEffect(*microEvent, *other.first); })) co_return;
    setting->Activate(*microEvent, placement, "NewMicroEvent");
    UpdatableContents<MicroEvent>::RefreshAll();
}

// Events with watermarks on tiles open no popup when they start. Their widget appears on the map instead.
CommandEnumerator MicroEventsManager::ActivateOnMap(Item item, Placements placement) {
    co_yield Activate(item, placement);
    if (item.second->ReachedTarget()) {
        Commands::RunOn(ShowCompleteGoal(item, false), PopupManager::GetInstance());
    } else if (auto* widget = UpdatableContents<MicroEvent>::Find<WatermarkUI>()) {
        co_yield widget->UpdateProgress(item);
    }
}

// Opens the event's popup, which activates the event.
CommandEnumerator MicroEventsManager::Show(Item item, Placements placement, bool forceShow, Action forceEndAction) {
    {
        const ShownSkin skin(*this, *item.first);
        Zuzivaz::MicroEventPopupData data;
        data.reason = placement;
        data.config = item.first;
        data.setting = item.second;
        data.forceEndAction = [item, placement, andThen = std::move(forceEndAction)] {
            item.second->DeactivateIfPossible(*item.first, false, placement, ItemEndReason::Claimed);
            UpdatableContents<MicroEvent>::RefreshAll();
            if (andThen) andThen();
        };
        co_yield ShowPopup(item, data, forceShow);
    }
    UpdatableContents<MicroEvent>::UpdateAll();   // widgets now show the progress that the player has seen in the popup
    if (const auto info = GetInfoArt(*item.first)) info->ReleasePopupAssets(*DataFramework::Get<AddressableManager>());
    ReleaseUnusedItemsAssets();
}

CommandDelegate MicroEventsManager::ShowItemPopup(const MicroEvent&, const PopupData& data, bool) {
    return Commands::Defer([data, this] {   // opens the popup when its art is loaded
        return CommandDelegate(GetTriggersManager().OpenPopup("PopupMicroEvent", data));
    });
}

void MicroEventsManager::ShowMicroEvent(const Item& item, Placements placement, Action forceEndAction) {
    GetTriggersManager().ShowPopups({Show(item, placement, false, std::move(forceEndAction))});
}

void MicroEventsManager::ReleaseUnusedItemsAssets() {
    if (!AnyItemsAvailable()) return;
    std::set<std::string> needed, released;
    for (const MicroEvent& microEvent : GetItemsSource()) {
        if (!HasSetting(microEvent) || !GetSetting(microEvent).IsAvailable()) continue;
        for (const std::string& skin : {microEvent.skin, microEvent.upgradeSkin}) {
            if (const Addressable art = GetArt(skin)) needed.insert(art->GetAddress());
        }
    }
    AddressableManager& manager = *DataFramework::Get<AddressableManager>();
    for (const MicroEvent& microEvent : GetItemsSource()) {
        const Addressable art = GetAddressable(microEvent);
        if (!art || shownSkins[art->GetAddress()] > 0 || !released.insert(art->GetAddress()).second) continue;
        if (needed.contains(art->GetAddress())) {
            static_cast<const MicroEventAddressable&>(*art).ReleasePopupAssets(manager);
        } else {
            manager.ReleaseAssets(Addressables{art});
        }
    }
}

}  // namespace Corvex
