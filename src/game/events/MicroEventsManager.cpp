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
        const bool canBeUpgraded = microEvent.minTier > 0;   // an expensive purchase then gives the event another skin
        if (canBeUpgraded) all.push_back(GetArt(microEvent.upgradeSkin));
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

bool MicroEventsManager::HasItems() const { return GetPlayer().IsInitialized() && !GetAllItems().empty(); }
const std::vector<MicroEvent>& MicroEventsManager::GetAllItems() const { return GetConfiguration().microEvents; }

MicroEventSetting& MicroEventsManager::FindOrCreateSetting(const MicroEvent& microEvent) { return GetSettings()[microEvent]; }
bool MicroEventsManager::HasSetting(const MicroEvent& microEvent) const { return GetSettings().Has(microEvent); }

Addressable MicroEventsManager::GetAddressable(const MicroEvent& microEvent) const {
    return GetArt(HasSetting(microEvent) ? microEvent.GetSkin(GetSettings()[microEvent]) : microEvent.skin);
}

bool MicroEventsManager::HasButtonOnMap(const MicroEvent& microEvent) const {
    return microEvent.showIcon && GetAddressable(microEvent);
}

void MicroEventsManager::FillActive(Items& items) {
    for (const MicroEvent& microEvent : GetAllItems()) {
        if (GetSetting(microEvent).IsActive(microEvent) && microEvent.IsValid()) items.push_back(GetItem(microEvent));
    }
}

// Returns the event in which the player collects fireflies from tiles. The code calls them watermarks. Tiles keep them after the
// goal was reached. So this returns the event until its end date, or until another event with watermarks starts.
const MicroEvent* MicroEventsManager::GetCurrentWatermarkEvent() {
    const Items active = GetActive();
    const auto running = std::ranges::find_if(active, [](const Item& item) { return IsForWatermarks(*item.config); });
    if (running != active.end()) {
        currentWatermarkEvent = running->config;
    } else if (currentWatermarkEvent && currentWatermarkEvent->GetEndTimestamp() <= Engine::Clock::GetUnixMilliseconds()) {
        currentWatermarkEvent = nullptr;
    }
    return currentWatermarkEvent.get();
}

// Returns the next event to announce in a notification. Skips events without a goal, events for other groups of players, and all
// steps of a chain except the first.
const MicroEvent* MicroEventsManager::GetNextEvent() const {
    if (!HasItems()) return nullptr;
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const MicroEvent* next = nullptr;
    for (const MicroEvent& microEvent : GetAllItems()) {
        const std::int64_t start = microEvent.GetStartTimestamp();
        if (!microEvent.goal || microEvent.isChained || !microEvent.FitsSegmentation()) continue;
        if (start > now && (!next || start < next->GetStartTimestamp())) next = &microEvent;
    }
    return next;
}

// --- Chains

const MicroEvent* MicroEventsManager::GetNextStepInChain(const MicroEvent& microEvent) const {
    const auto& all = GetAllItems();
    const auto next = std::ranges::find(all, microEvent.chainedME, &MicroEvent::id);
    return microEvent.chainedME.empty() || next == all.end() ? nullptr : &*next;
}

const MicroEvent* MicroEventsManager::GetPreviousStep(const MicroEvent& microEvent) const {
    const auto& all = GetAllItems();
    const auto previous = std::ranges::find(all, microEvent.id, &MicroEvent::chainedME);
    return previous == all.end() ? nullptr : &*previous;
}

// Events can form a chain, in which each step unlocks the next. Returns the event's position in its chain, and the number of steps.
// Stops counting at maxChainLength, because a faulty configuration may contain a chain that leads back to itself.
ChainStep MicroEventsManager::GetStep(const MicroEvent& microEvent) const {
    int stepsBefore = 0, stepsAfter = 0;
    const MicroEvent* step = GetPreviousStep(microEvent);
    while (step && stepsBefore < maxChainLength) {
        ++stepsBefore;
        step = GetPreviousStep(*step);
    }
    step = GetNextStepInChain(microEvent);
    while (step && stepsAfter < maxChainLength) {
        ++stepsAfter;
        step = GetNextStepInChain(*step);
    }
    return {.number = stepsBefore + 1, .stepCount = stepsBefore + 1 + stepsAfter};
}

// Events can form a chain, in which each step unlocks the next. When a chain can start again, this function locks all of its steps
// except the first. One of them may still be unlocked from the last run.
void MicroEventsManager::LockStepsOfRestartingChains() {
    for (const MicroEvent& event : GetAllItems()) {
        const bool isFirstStep = !event.isChained && !event.chainedME.empty();
        if (!isFirstStep || !event.cooldown) continue;
        const bool canStartAgain = GetSetting(event).ActivatedBefore() && GetSetting(event).CanActivate(event);
        if (!canStartAgain) continue;
        const MicroEvent* step = GetNextStepInChain(event);
        for (int i = 0; step && i < maxChainLength; ++i, step = GetNextStepInChain(*step)) {
            GetPlayer().GetSettings().GetSegmentation().RemoveChainedME(step->id);   // locks the step
            // The step may already be available, although it hasn't started. Postpone() makes it unavailable again.
            if (!GetSetting(*step).IsRunning()) GetSetting(*step).Postpone(/*wasRunningBefore=*/false);
        }
    }
}

void MicroEventsManager::FillStep(Engine::Text& text, int step, int totalSteps) {
    text.SetEnabled(totalSteps >= 1);
    if (totalSteps >= 1) text.SetText(fmt::format("<size=150%><color=yellow>{}</color></size>/{}", step, totalSteps));
}

// --- Info pages

// Returns the info page for each goal that has one: its picture, and the keys of its texts, such as "mc_v1_info1".
const std::vector<std::pair<MicroEvent::Goal, MicroEvent::InfoTags>>& MicroEventsManager::GetInfoPages() {
    static const auto makePage = [](const std::string& number, std::string picture) {
        const std::string tag = "mc_v" + number;
        return MicroEvent::InfoTags{.id = "V" + number,
                                    .addressable = std::move(picture),
                                    .infoTime = "mc_infoTime",
                                    .infoTag1 = tag + "_info1",
                                    .infoTag2 = "mc_info2",
                                    .infoTag3 = "mc_info3",
                                    .infoTag4 = "mc_info4",
                                    .infoLast = tag + "_infoLast"};
    };
    static const std::vector<std::pair<MicroEvent::Goal, MicroEvent::InfoTags>> pages = {
        {MicroEvent::Goal::EarnGold, makePage("1", "UrbanQuest")},
        {MicroEvent::Goal::EarnStars, makePage("2", "StarCollector")},
        {MicroEvent::Goal::EarnSouvenirs, makePage("3", "MagneticMemories")},
        {MicroEvent::Goal::CollectWatermarks, makePage("4", "CollectorsEdition")},
    };
    return pages;
}

// A micro event is a small task for the player, for example to win a number of stars. The player can open a page that explains the
// task. Returns the name of the picture on this page, or an empty text if there is no page for this event.
std::string MicroEventsManager::GetInfoAddress(const MicroEvent& microEvent) {
    // In some events, the player collects fireflies ("watermarks"). The picture on their page has the name of the event's style.
    if (IsForWatermarks(microEvent)) return microEvent.skin;
    // The configuration can describe a page that only this event has.
    const std::string& pageId = microEvent.infoId;
    const bool hasOwnPage = !pageId.empty() && microEvent.infoTags;
    if (hasOwnPage) return microEvent.infoTags->addressable;
    // All other events use one of the pages that are part of the game. If the configuration doesn't choose one by its ID, the event
    // has the page for its goal.
    for (const auto& [goal, sharedPage] : GetInfoPages()) {
        const bool hasThisGoal = microEvent.goal && microEvent.goal->goal == goal;
        const bool isPageOfEvent = pageId.empty() ? hasThisGoal : sharedPage.id == pageId;
        if (isPageOfEvent) return sharedPage.addressable;
    }
    return {};
}

// --- Making events available

// Gives the player new events that may appear on this occasion. Returns them, and those that became available earlier, but haven't
// started yet. The map has few places for the icons of events. While all are taken, returns nothing, not even events without icon.
// `madeAvailableBefore` are the offers and events from an earlier call on the same occasion. They take up places, too.
TriggerItems MicroEventsManager::MakeItemsAvailable(const OccasionFilter& matchesOccasion,
                                                    const TriggerItems& madeAvailableBefore) {
    // Start to check whether the art of all micro events is on the device. The next call of this function uses the results.
    for (const MicroEvent& microEvent : GetAllItems()) {
        if (const Addressable art = GetArt(microEvent.skin)) GetCache().StartCheck(art);
    }
    LockStepsOfRestartingChains();   // a chain of events that starts again has to begin with its first step
    const auto hasIcon = [](const Item& item) { return item.config->showIcon; };
    const Items eventsBefore = SelectOwnKind(madeAvailableBefore);   // without the offers
    const auto usedPlaces = std::ranges::count_if(GetActive(), hasIcon) + std::ranges::count_if(eventsBefore, hasIcon);
    const int freePlaces = GetMaxItems() - static_cast<int>(usedPlaces);
    const bool isMapFull = freePlaces <= 0;
    if (isMapFull) return {};
    const auto needsPlace = [](const MicroEvent& microEvent) { return microEvent.showIcon; };
    TriggerItems items = MakeAvailable(freePlaces, matchesOccasion, needsPlace);
    AddWaitingEvents(items, matchesOccasion);
    return items;
}

// Adds the events that became available on an earlier occasion, but haven't started yet, if they may also appear on this one.
void MicroEventsManager::AddWaitingEvents(TriggerItems& items, const OccasionFilter& matchesOccasion) {
    for (const auto& [microEvent, setting] : GetActiveOrAvailable()) {
        const bool isRightOccasion = microEvent->triggers && matchesOccasion(*microEvent->triggers);
        if (setting->IsRunning() || !isRightOccasion) continue;
        const bool isAlreadyIncluded = std::ranges::any_of(items, [&](const auto& item) { return item.setting == setting; });
        if (!isAlreadyIncluded) items.emplace_back(microEvent, setting);
    }
}

// Checks the conditions that only exist for micro events. BaseEventsManager has already checked those that also exist for offers.
bool MicroEventsManager::CanMakeAvailable(const MicroEvent& microEvent, MicroEventSetting& setting, bool /*areAllPlacesFree*/) {
    if (HadAnotherVariant(microEvent) || !setting.CanActivate(microEvent)) return false;
    for (const auto& [running, state] : GetActive()) {
        if (HasCommonEffect(microEvent, *running)) return false;   // never run two events with the same effect
    }
    if (microEvent.isChained) {   // the previous step of the chain has to unlock this event
        const auto& unlocked = GetPlayer().GetSettings().GetSegmentation().GetChainedMEId();
        if (std::ranges::find(unlocked, microEvent.id) == unlocked.end()) return false;
    }
    const bool needsArt = microEvent.showPopup || microEvent.showIcon;
    if (!needsArt) return true;
    const bool canBeUpgraded = microEvent.minTier > 0;   // an expensive purchase then gives the event another skin
    return IsCached(microEvent.skin) && (!canBeUpgraded || IsCached(microEvent.upgradeSkin));
}

// Returns true if the art is known to be on the device. Otherwise starts a check, so that a later call knows it.
bool MicroEventsManager::IsCached(const std::string& skin) {
    const Addressable art = GetArt(skin);
    if (!art) return false;
    GetCache().StartCheck(art);   // does nothing if the art is known to be there
    return GetCache().IsCached(art);
}

// --- Showing events

// Don't show an event whose end date has passed while it was waiting. It would end as soon as its popup opens.
bool MicroEventsManager::IsReadyToShow(const MicroEvent& microEvent) {
    return GetSetting(microEvent).IsActive(microEvent) || microEvent.IsInsideDateRange();
}

// A micro event without icon and goal is only a message. Returns true if the player hasn't read it yet.
bool MicroEventsManager::IsUnreadMessage(const Item& item) const {
    const auto& [microEvent, setting] = item;
    return !microEvent->showIcon && !microEvent->goal && !setting->GetInteracted().GetValue();
}

// A micro event is a small event, for example a task for the player, or a sale in the shop. Returns true if it can start now: there
// must be no other event with the same effect, and the map must have room for its icon. `startingItems` are the events with icons
// that start at the same time. They aren't active yet, but each of them will take one of the free places for icons.
bool MicroEventsManager::CanStart(const MicroEvent& microEvent, int freePlaces,
                                  const std::vector<std::shared_ptr<const MicroEvent>>& startingItems) {
    for (const Item& active : GetActive()) {
        if (HasCommonEffect(microEvent, *active.config)) return false;
    }
    for (const auto& starting : startingItems) {
        if (HasCommonEffect(microEvent, *starting)) return false;
    }
    const bool needsPlace = microEvent.showIcon;
    const bool isPlaceLeft = std::ssize(startingItems) < freePlaces;
    return !needsPlace || isPlaceLeft;
}

// Queues the command that starts the event. If the event is already running, its popup only reminds the player of it.
void MicroEventsManager::StartOrRemind(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                                       std::vector<std::shared_ptr<const MicroEvent>>& startingItems, int freePlaces) {
    const auto& [microEvent, setting] = item;
    const bool isNew = !setting->IsRunning();
    if (isNew && !CanStart(*microEvent, freePlaces, startingItems)) return;
    if (IsForWatermarks(*microEvent)) {   // the player collects fireflies, and a widget on the map counts them
        itemsCommands.push_back(StartWithWidget(item, placement));
    } else if (microEvent->showPopup) {   // the event starts when its popup opens
        itemsCommands.push_back(Show(item, placement, /*afterAction=*/{}));
    } else {
        itemsCommands.push_back(Activate(item, placement));   // does nothing if the event is already running
    }
    const bool usesPlace = isNew && microEvent->showIcon;
    if (usesPlace) startingItems.push_back(microEvent);
}

// Starts an event that has become available.
CommandEnumerator MicroEventsManager::Activate(Item item, Placements placement) {
    const auto& [microEvent, setting] = item;
    if (!setting->IsAvailable() || setting->IsRunning()) co_return;
    // Never run two events with the same effect. The other event may have started while this command was queued.
    const Items active = GetActive();
    if (std::ranges::any_of(active, [&](const Item& other) { return HasCommonEffect(*microEvent, *other.config); })) co_return;
    setting->Activate(*microEvent, placement, "NewMicroEvent");
    UpdatableContents<MicroEvent>::RefreshAll();
}

// Starts an event in which the player collects fireflies ("watermarks") from tiles. It has no popup, but a widget on the map that
// shows the progress. If the event is already running, only updates the widget.
CommandEnumerator MicroEventsManager::StartWithWidget(Item item, Placements placement) {
    co_yield Activate(item, placement);
    // A new event can already be complete, because surplus fireflies of the event before it count, too.
    if (item.setting->ReachedTarget()) {
        // Don't wait for ShowCompleteGoal(). It may itself wait until TriggerManager has shown everything, including this event.
        Commands::RunOn(ShowCompleteGoal(item, /*hasPlayerAsked=*/false), PopupManager::GetInstance());
    } else if (auto* widget = UpdatableContents<MicroEvent>::Find<WatermarkUI>()) {
        co_yield widget->UpdateProgress(item);
    }
}

// Opens the event's popup, which activates the event. After the player has claimed the reward, the popup has a button that ends the
// event and calls afterAction. It doesn't end events with an effect, such as a discount: they go on until they expire.
CommandEnumerator MicroEventsManager::Show(Item item, Placements placement, Action afterAction) {
    {
        const ShownSkin artInUse(*this, *item.config);   // until the end of this block
        Zuzivaz::MicroEventPopupData data;
        data.reason = placement;
        data.config = item.config;
        data.setting = item.setting;
        data.endClaimedEvent = [item, placement, afterAction = std::move(afterAction)] {
            item.setting->DeactivateIfPossible(*item.config, /*force=*/false, placement, ItemEndReason::Claimed);
            UpdatableContents<MicroEvent>::RefreshAll();   // removes the event's button from the map
            if (afterAction) afterAction();
        };
        co_yield ShowPopup(item, data);
    }
    UpdatableContents<MicroEvent>::UpdateAll();   // widgets now show the progress that the player has seen in the popup
    // The popup has a button for an info page. The pictures of that page aren't needed any more.
    if (const auto info = GetInfoArt(*item.config)) info->ReleasePopupAssets(*DataFramework::Get<AddressableManager>());
    ReleaseUnusedItemsAssets();
}

CommandDelegate MicroEventsManager::ShowItemPopup(const MicroEvent&, const PopupData& data) {
    return Commands::Defer([data, this] {   // opens the popup when its art is loaded
        return CommandDelegate(GetTriggersManager().OpenPopup("PopupMicroEvent", data));
    });
}

void MicroEventsManager::ShowMicroEvent(const Item& item, Placements placement, Action afterAction) {
    GetTriggersManager().ShowPopups({Show(item, placement, std::move(afterAction))});
}

// Unloads the art of all events whose popups are closed. If the player has an event, the picture of its button stays loaded.
void MicroEventsManager::ReleaseUnusedItemsAssets() {
    if (!HasItems()) return;
    std::set<std::string> artWithButton;   // addresses
    for (const MicroEvent& microEvent : GetAllItems()) {
        if (!HasSetting(microEvent) || !GetSetting(microEvent).IsAvailable()) continue;
        // Some events get another look when the player has bought something. Keep the buttons of both looks.
        for (const std::string& skin : {microEvent.skin, microEvent.upgradeSkin}) {
            if (const Addressable art = GetArt(skin)) artWithButton.insert(art->GetAddress());
        }
    }
    AddressableManager& manager = *DataFramework::Get<AddressableManager>();
    std::set<std::string> released;   // several events can have the same art
    for (const MicroEvent& microEvent : GetAllItems()) {
        const Addressable art = GetAddressable(microEvent);   // for the event's current look
        if (!art || openPopupsByArt[art->GetAddress()] > 0 || released.contains(art->GetAddress())) continue;
        released.insert(art->GetAddress());
        if (artWithButton.contains(art->GetAddress())) {
            static_cast<const MicroEventAddressable&>(*art).ReleasePopupAssets(manager);
        } else {
            manager.ReleaseAssets(Addressables{art});
        }
    }
}

}  // namespace Corvex
