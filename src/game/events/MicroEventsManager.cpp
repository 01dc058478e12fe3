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
    // Returns all downloadable pictures that a micro event can need: its own, and those of the page that explains it. Some events
    // get another look (`upgradeSkin`) when the player buys something for at least `minTier` dollars.
    Addressables GetAllAddressable(const CorvexConfigurable& item) const override {
        const auto& microEvent = static_cast<const MicroEvent&>(item);
        Addressables all = {GetArt(microEvent.skin), GetInfoArt(microEvent)};
        const bool canGetOtherLook = microEvent.minTier > 0;
        if (canGetOtherLook) all.push_back(GetArt(microEvent.upgradeSkin));
        std::erase(all, nullptr);   // not all events have all of these pictures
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

// In some events, the player collects fireflies from tiles. In code, they are called watermarks. Returns the event to which the
// fireflies on the tiles belong, or null if tiles have none at the moment.
const MicroEvent* MicroEventsManager::GetCurrentWatermarkEvent() {
    const Items active = GetActive();
    const auto running = std::ranges::find_if(active, [](const Item& item) { return IsForWatermarks(*item.config); });
    if (running != active.end()) {
        currentWatermarkEvent = running->config;
        return currentWatermarkEvent.get();
    }
    // The event ends early if the player has collected enough fireflies. But tiles still have them until its end date.
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const bool isOver = currentWatermarkEvent && currentWatermarkEvent->GetEndTimestamp() <= now;
    if (isOver) currentWatermarkEvent = nullptr;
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

// Micro events are small tasks. They can form a chain, in which each task unlocks the next. Returns the number of a task in its
// chain, and the number of all tasks there, for example 2 of 5.
ChainStep MicroEventsManager::GetStep(const MicroEvent& microEvent) const {
    // Stop at maxChainLength. Otherwise, a chain that leads back to itself by mistake would cause an endless loop.
    int tasksBefore = 0;
    const MicroEvent* previous = GetPreviousStep(microEvent);
    while (previous && tasksBefore < maxChainLength) {
        ++tasksBefore;
        previous = GetPreviousStep(*previous);
    }
    int tasksAfter = 0;
    const MicroEvent* next = GetNextStepInChain(microEvent);
    while (next && tasksAfter < maxChainLength) {
        ++tasksAfter;
        next = GetNextStepInChain(*next);
    }
    return {.number = tasksBefore + 1, .stepCount = tasksBefore + 1 + tasksAfter};
}

// Micro events are small tasks. They can form a chain, in which each task unlocks the next. After a pause (`cooldown`), the player
// can start some chains again. Then all tasks except the first must be locked, because some may still be unlocked from last time.
void MicroEventsManager::LockStepsOfRestartingChains() {
    for (const MicroEvent& event : GetAllItems()) {
        const bool isFirstTask = !event.isChained && !event.chainedME.empty();
        if (!isFirstTask || !event.cooldown) continue;
        const bool canStartAgain = GetSetting(event).ActivatedBefore() && GetSetting(event).CanActivate(event);
        if (canStartAgain) LockStepsAfter(event);
    }
}

// Locks all micro events that follow this one in its chain. The player has to unlock them again, one after another.
void MicroEventsManager::LockStepsAfter(const MicroEvent& firstStep) {
    const MicroEvent* step = GetNextStepInChain(firstStep);
    for (int i = 0; step && i < maxChainLength; ++i) {   // the limit prevents an endless loop if a chain leads back to itself
        GetPlayer().GetSettings().GetSegmentation().RemoveChainedME(step->id);   // locks the event
        // The player may already have the event, although it hasn't started. Postpone() takes it away.
        if (!GetSetting(*step).IsRunning()) GetSetting(*step).Postpone(/*wasRunningBefore=*/false);
        step = GetNextStepInChain(*step);
    }
}

void MicroEventsManager::FillStep(Engine::Text& text, int step, int totalSteps) {
    text.SetEnabled(totalSteps >= 1);
    if (totalSteps >= 1) text.SetText(fmt::format("<size=150%><color=yellow>{}</color></size>/{}", step, totalSteps));
}

// --- Info pages

// Micro events are small tasks. The player can open a page that explains the task. Tasks with the same goal, for example to win
// stars, share a page. Returns these pages: their pictures, and the keys of their texts.
const std::vector<std::pair<MicroEvent::Goal, MicroEvent::InfoTags>>& MicroEventsManager::GetInfoPages() {
    static const auto makePage = [](const std::string& number, std::string picture) {
        const std::string tag = "mc_v" + number;   // only the first and the last text are different on each page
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

// Micro events are small events, for example a task for the player, or a sale. They only appear on certain occasions, such as when
// the player opens the shop. Gives the player the new events for this occasion, and returns all that can start now. Those in
// `madeAvailableBefore` were returned by an earlier call on the same occasion.
TriggerItems MicroEventsManager::MakeItemsAvailable(const OccasionFilter& matchesOccasion,
                                                    const TriggerItems& madeAvailableBefore) {
    StartArtChecks();                // an event needs its pictures on the device; the next call of this function uses the results
    LockStepsOfRestartingChains();   // events can form a chain; if it starts again, it must begin with its first event
    const int freePlaces = CountPlacesForIcons(madeAvailableBefore);
    const bool isMapFull = freePlaces <= 0;
    if (isMapFull) return {};   // the player already has enough events, so they don't get those without an icon, either
    const auto needsPlace = [](const MicroEvent& microEvent) { return microEvent.showIcon; };
    TriggerItems events = MakeAvailable(freePlaces, matchesOccasion, needsPlace);
    AddWaitingEvents(events, matchesOccasion);   // the player got these earlier, but they haven't started yet
    return events;
}

// Starts to check whether the pictures of all micro events are on the device. When the results are known, IsCached() returns them.
void MicroEventsManager::StartArtChecks() {
    for (const MicroEvent& microEvent : GetAllItems()) {
        if (const Addressable art = GetArt(microEvent.skin)) GetCache().StartCheck(art);
    }
}

// Returns how many icons of new micro events fit on the map. `startingSoon` are offers and events that the player has just got.
// Their icons aren't on the map yet, but will need a place.
int MicroEventsManager::CountPlacesForIcons(const TriggerItems& startingSoon) {
    const auto hasIcon = [](const Item& item) { return item.config->showIcon; };
    const Items eventsStartingSoon = SelectOwnKind(startingSoon);   // without the offers, which have their own places
    const auto usedPlaces = std::ranges::count_if(GetActive(), hasIcon) + std::ranges::count_if(eventsStartingSoon, hasIcon);
    return GetMaxItems() - static_cast<int>(usedPlaces);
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

// Micro events are small events, for example a task for the player, or a sale. Returns true if the player can get this event now.
// The caller has already checked the conditions that also exist for offers.
bool MicroEventsManager::CanMakeAvailable(const MicroEvent& microEvent, MicroEventSetting& setting, bool /*areAllPlacesFree*/) {
    if (HadAnotherVariant(microEvent)) return false;       // each player only gets one variant of an event
    if (!setting.CanActivate(microEvent)) return false;    // for example, it has run a short time ago
    if (HasEffectOfActive(microEvent)) return false;       // for example, there is already a sale of the same good
    if (!IsUnlocked(microEvent)) return false;
    const bool needsPictures = microEvent.showPopup || microEvent.showIcon;
    return !needsPictures || ArePicturesOnDevice(microEvent);
}

// Returns true if one of the running micro events has the same effect, such as a discount for the same good. Two such events never
// run at the same time.
bool MicroEventsManager::HasEffectOfActive(const MicroEvent& microEvent) {
    const Items active = GetActive();
    return std::ranges::any_of(active, [&](const Item& other) { return HasCommonEffect(microEvent, *other.config); });
}

// Micro events can form a chain, in which each event unlocks the next. Returns true for unlocked events, and for those that need no
// unlocking.
bool MicroEventsManager::IsUnlocked(const MicroEvent& microEvent) const {
    if (!microEvent.isChained) return true;   // it isn't part of a chain, or it is the first event of one
    const auto& unlockedIds = GetPlayer().GetSettings().GetSegmentation().GetChainedMEId();
    return std::ranges::find(unlockedIds, microEvent.id) != unlockedIds.end();
}

// Some events get another look (`upgradeSkin`) when the player buys something for at least `minTier` dollars. The pictures for both
// looks must be there.
bool MicroEventsManager::ArePicturesOnDevice(const MicroEvent& microEvent) {
    if (!IsCached(microEvent.skin)) return false;
    const bool canGetOtherLook = microEvent.minTier > 0;
    return !canGetOtherLook || IsCached(microEvent.upgradeSkin);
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
    if (HasEffectOfActive(microEvent)) return false;
    for (const auto& starting : startingItems) {
        if (HasCommonEffect(microEvent, *starting)) return false;
    }
    const bool needsPlace = microEvent.showIcon;
    const bool isPlaceLeft = std::ssize(startingItems) < freePlaces;
    return !needsPlace || isPlaceLeft;
}

// Starts a small event, for example a task or a sale, or reminds the player of it by opening its popup again. Adds a command to
// `itemsCommands` that does this later. New events that need a place for their icon on the map are also added to `startingItems`.
void MicroEventsManager::StartOrRemind(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                                       std::vector<std::shared_ptr<const MicroEvent>>& startingItems, int freePlaces) {
    const auto& [microEvent, setting] = item;
    const bool isNew = !setting->IsRunning();
    if (isNew && !CanStart(*microEvent, freePlaces, startingItems)) return;
    if (IsForWatermarks(*microEvent)) {   // a task to collect fireflies has no popup, but a widget on the map that counts them
        itemsCommands.push_back(StartWithWidget(item, placement));
    } else if (microEvent->showPopup) {   // the event starts when its popup opens
        itemsCommands.push_back(Show(item, placement, /*afterAction=*/{}));
    } else {   // there are no reminders without a popup, so this does nothing if the event is already running
        itemsCommands.push_back(Activate(item, placement));
    }
    const bool usesPlace = isNew && microEvent->showIcon;
    if (usesPlace) startingItems.push_back(microEvent);
}

// Starts an event that has become available.
CommandEnumerator MicroEventsManager::Activate(Item item, Placements placement) {
    const auto& [microEvent, setting] = item;
    if (!setting->IsAvailable() || setting->IsRunning()) co_return;
    if (HasEffectOfActive(*microEvent)) co_return;   // another event may have started while this command was queued
    setting->Activate(*microEvent, placement, "NewMicroEvent");
    UpdatableContents<MicroEvent>::RefreshAll();
}

// Starts a task in which the player collects fireflies from tiles. It has no popup, but a widget on the map that counts the
// fireflies. If the task is already running, only updates the widget.
CommandEnumerator MicroEventsManager::StartWithWidget(Item item, Placements placement) {
    co_yield Activate(item, placement);   // does nothing if the task is already running
    // The player can complete a task at once, because fireflies that were too many for the task before it count, too.
    const bool isComplete = item.setting->ReachedTarget();
    if (isComplete) {
        // Gives the player the reward. Don't wait for this command, because it may itself wait until this function has ended.
        Commands::RunOn(ShowCompleteGoal(item, /*hasPlayerAsked=*/false), PopupManager::GetInstance());
    } else if (auto* widget = UpdatableContents<MicroEvent>::Find<WatermarkUI>()) {
        co_yield widget->UpdateProgress(item);
    }
}

// Opens the popup of a small event, for example a task or a sale. The event starts when its popup opens for the first time. If the
// player already has the reward, the popup has a button that ends the event and calls afterAction().
CommandEnumerator MicroEventsManager::Show(Item item, Placements placement, Action afterAction) {
    {
        const ShownSkin artInUse(*this, *item.config);   // keeps the event's pictures in memory until the end of this block
        Zuzivaz::MicroEventPopupData data;
        data.reason = placement;
        data.config = item.config;
        data.setting = item.setting;
        data.endClaimedEvent = [item, placement, afterAction = std::move(afterAction)] {   // called by that button
            item.setting->DeactivateIfPossible(*item.config, /*force=*/false, placement, ItemEndReason::Claimed);
            UpdatableContents<MicroEvent>::RefreshAll();   // removes the event's button from the map
            if (afterAction) afterAction();
        };
        co_yield ShowPopup(item, data);   // until the popup has closed
    }
    UpdatableContents<MicroEvent>::UpdateAll();   // the map now shows the progress that the player has seen in the popup
    // Unload the pictures: first those of a page that the player can open from the popup, and then those of the popup itself.
    if (const auto infoPageArt = GetInfoArt(*item.config)) {
        infoPageArt->ReleasePopupAssets(*DataFramework::Get<AddressableManager>());
    }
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

// Each micro event has its own pictures ("art") for its popup and its button on the map. Unloads those that aren't visible now.
void MicroEventsManager::ReleaseUnusedItemsAssets() {
    if (!HasItems()) return;
    const std::set<std::string> artWithButton = GetArtWithButton();
    AddressableManager& manager = *DataFramework::Get<AddressableManager>();
    std::set<std::string> released;
    for (const MicroEvent& microEvent : GetAllItems()) {
        const Addressable art = GetAddressable(microEvent);
        if (!art) continue;
        const std::string address = art->GetAddress();
        const bool isPopupOpen = openPopupsByArt[address] > 0;
        if (isPopupOpen || released.contains(address)) continue;   // several events can have the same art
        released.insert(address);
        if (artWithButton.contains(address)) {
            static_cast<const MicroEventAddressable&>(*art).ReleasePopupAssets(manager);   // everything except the button
        } else {
            manager.ReleaseAssets(Addressables{art});
        }
    }
}

// Returns the addresses of the art whose buttons can be on the map, because the player has a micro event with this art.
std::set<std::string> MicroEventsManager::GetArtWithButton() {
    std::set<std::string> addresses;
    for (const MicroEvent& microEvent : GetAllItems()) {
        const bool hasEvent = HasSetting(microEvent) && GetSetting(microEvent).IsAvailable();
        if (!hasEvent) continue;
        // Some events get another look when the player buys something. Keep the buttons of both looks.
        for (const std::string& skin : {microEvent.skin, microEvent.upgradeSkin}) {
            if (const Addressable art = GetArt(skin)) addresses.insert(art->GetAddress());
        }
    }
    return addresses;
}

}  // namespace Corvex
