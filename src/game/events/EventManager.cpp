#include "game/events/EventManager.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/PlayerSnapshots.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::CommandRoutine;
using Engine::Clock;

REGISTER_COMPONENT(EventManager)

namespace {

// Returns why the event ends, or null if it goes on. The event's type is appended for analytics, for example "ExpiredBoosterSale".
const char* GetEndReason(const EventSetting& setting, const CorvexEvent* event) {
    if (!event) return "No";
    if (setting.GetEndTimestamp(*event) < Clock::GetUnixMilliseconds()) return "Expired";
    return setting.CanDisableConfigurable(*event) ? "Disabled" : nullptr;
}

// Whether the cooldown after the last event is still running. Ignores the cooldown if more time is left than the
// longest cooldown in the calendar. In that case, the device's clock was wrong when the cooldown started.
bool MustWait(const EventSetting& setting, const auto& calendar) {
    std::chrono::seconds longest(0);
    for (const auto& event : calendar) longest = std::max(longest, event->GetLongestCooldown());
    return setting.IsInCooldown(longest);
}

// After an event, the player may have to wait for the next one of its type. Returns true if they don't have to wait any longer.
bool TryEndCooldown(EventSetting& setting, const auto& calendar) {
    const bool hasCooldown = !setting.GetCurrentConfigurableSubId().empty();   // StartCooldown() saves this ID
    if (!hasCooldown) return true;
    if (MustWait(setting, calendar)) return false;
    setting.Reset();
    return true;
}

// When an event ends, analytics gets its IDs. Returns a record with these IDs, for events that the calendar no longer contains.
CorvexEvent MakePlaceholder(const EventSetting& setting) {
    CorvexEvent event;
    event.id = setting.GetId();
    event.numericId = setting.GetNumericId();
    event.subId = setting.GetCurrentConfigurableSubId();
    event.type = setting.GetEventType();
    return event;
}

// Logs missing rewards. The event runs nevertheless.
void CheckRewards(const CorvexEvent& event) {
    if (const char* fault = event.FindFault()) Engine::Log::Warning("The event {} {}", event.id, fault);
    const auto& configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    for (const std::string& id : event.GetRewardIds()) {
        if (id.empty() || configuration->GetBundleById(id)) continue;
        Engine::Log::Warning("The event {} has a reward that doesn't exist: {}", event.id, id);
    }
}

}  // namespace

void EventManager::OnCreate() {
    DataFramework::Get<GameConfigBehaviour>()->documentsReplaced.Add(this, &EventManager::ParseEvents);
    ParseEvents();
}

UserProgress& EventManager::GetProgress() { return GetPlayer().GetProgress(); }

// Runs each time the configuration is loaded. Skips broken records, so that all others still work.
void EventManager::ParseEvents() {
    parsedCorvexEvents.clear();
    for (const Engine::Json& entry : GetConfiguration().events) {
        try {
            auto event = CorvexEvent::Read(entry);
            if (!event) continue;   // this version of the game doesn't know the event's type
            CheckRewards(*event);
            parsedCorvexEvents.push_back(std::move(event));
        } catch (const std::exception& error) {
            Engine::Log::Error("An event of the calendar can't be read: {}", error.what());
        }
    }
}

// Returns the configuration of the event that `setting` belongs to. Returns null if there is no event, or if the configuration no
// longer contains it.
EventManager::Record EventManager::FindRecord(const EventSetting& setting) const {
    if (!setting.IsAssigned()) return nullptr;
    const auto found = std::ranges::find_if(parsedCorvexEvents, [&](const Record& event) {
        return event->type == setting.GetEventType() && event->numericId == setting.GetNumericId() &&
               event->id == setting.GetId();
    });
    return found == parsedCorvexEvents.end() ? nullptr : *found;
}

// Returns all events that start in the future, the next one first.
std::vector<const CorvexEvent*> EventManager::GetFutureEvents() const {
    std::vector<const CorvexEvent*> future;
    const std::int64_t now = Clock::GetUnixMilliseconds();
    for (const Record& event : parsedCorvexEvents) {
        if (event->GetStartTimestamp() > now) future.push_back(event.get());
    }
    std::ranges::stable_sort(future, {}, &CorvexEvent::GetStartTimestamp);
    return future;
}

// Returns the event of this type that could start now, or null. Some events aren't standalone: they only start after another event.
EventManager::Record EventManager::GetFittingConfiguration(EventTypes type,
                                                           const CorvexEventsFilter& fitsExtraChecks) const {
    const auto found = std::ranges::find_if(parsedCorvexEvents, [&](const Record& event) {
        return event->type == type && event->IsStandalone() && event->IsInsideDateRange() && event->FitsSegmentation() &&
               (!fitsExtraChecks || fitsExtraChecks(*event));
    });
    return found == parsedCorvexEvents.end() ? nullptr : *found;
}

// --- Starting events

// Only one event of each type can run at a time. Ends the current one if it is over, and then starts the next one that fits the
// player.
CommandEnumerator EventManager::TryActivateEvent(EventSetting& setting, Placements placement,
                                                 CorvexEventsFilter fitsExtraChecks,
                                                 CommandRoutine onActivationSuccessful) {
    const bool canNextStart = EndIfOver(setting, placement);
    if (!canNextStart) co_return;
    const Record event = GetFittingConfiguration(setting.GetEventType(), fitsExtraChecks);
    if (!event) co_return;
    const bool hasStarted = ActivateEvent(setting, *event, placement, "NewEvent", /*force=*/false);
    if (hasStarted && onActivationSuccessful) co_yield onActivationSuccessful();
}

CommandEnumerator EventManager::TryActivateEvents(Placements placement) {
    for (const auto& setting : GetProgress().GetEvents()) co_yield TryActivateEvent(*setting, placement);
    corvexEventsUpdated();
}

// Starts the event if the player can have it now. The debug menu sets `force`, so that testers can start any event.
bool EventManager::ActivateEvent(EventSetting& setting, const CorvexEvent& event, Placements placement,
                                 const std::string& reason, bool force) {
    if (!force && !setting.CheckIfDue(event)) return false;
    setting.Assign(event);
    setting.Activate(event, placement, reason);
    if (force) corvexEventsUpdated();   // shows the event on the map at once
    return true;
}

// --- Ending events

// Only one event of each type can run at a time. Ends the current one if its time is up. Returns true if the next one may start
// now. `setting` is the player's progress in events of this type.
bool EventManager::EndIfOver(EventSetting& setting, Placements placement) {
    const bool hasEvent = setting.IsAssigned();
    if (!hasEvent) return TryEndCooldown(setting, parsedCorvexEvents);   // false during the pause after an event
    const Record event = FindRecord(setting);
    const char* endReason = GetEndReason(setting, event.get());
    const bool isOver = endReason != nullptr;
    if (isOver) {
        DisableEvent(placement, endReason + Engine::ToName(setting.GetEventType()), setting, event.get());
        return true;   // even if a pause begins now: ActivateEvent() checks that before it starts the next event
    }
    const bool isRunning = setting.IsConfigurableActive();   // only false if the saved data is inconsistent
    return !isRunning;
}

// Returns what EndIfOver() would return, but changes nothing.
bool EventManager::CanDisable(const EventSetting& setting) const {
    if (!setting.IsAssigned()) return setting.GetCurrentConfigurableSubId().empty() || !MustWait(setting, parsedCorvexEvents);
    return GetEndReason(setting, FindRecord(setting).get()) || !setting.IsConfigurableActive();
}

// Ends an event, and deletes the player's progress in it (`setting`). After some events, there is a pause before the next one of
// the same type. `event` is null if the calendar no longer contains the event. `placement` and `reason` are for analytics.
void EventManager::DisableEvent(Placements placement, const std::string& reason, EventSetting& setting,
                                const CorvexEvent* event) {
    const CorvexEvent placeholder = MakePlaceholder(setting);
    const CorvexEvent& endingEvent = event ? *event : placeholder;
    setting.Deactivate(endingEvent, placement, reason);
    setting.Reset();
    const bool hasPause = event && event->GetCooldownSeconds(/*index=*/0).value_or(0) > 0;
    if (hasPause) setting.StartCooldown(*event);   // after Reset(), which would end the pause
}

// --- Analytics

// Analytics records contain the player's progress in all running events. Adds it to `progress`, with keys such as
// "player.progress.events.LuckyWheel.name".
void EventManager::FillEventPlayerProgressAnalytics(
    AnalyticsDataDispatching::AnalyticsPlayerProgressData& progress) const {
    auto& entries = progress.GetDataDict();
    for (const auto& setting : GetProgress().GetEvents()) {
        const bool isRunning = setting->IsConfigurableActive();
        if (!isRunning) continue;
        const std::string key = "player.progress.events." + Engine::ToName(setting->GetEventType());
        // An event can come back on other dates. The first two values are the same each time, the next two aren't.
        entries[key + ".name"] = setting->GetId();
        entries[key + ".id"] = setting->GetNumericId();
        entries[key + ".impressionId"] = setting->GetImpressionId().GetValue();
        entries[key] = setting->GetCurrentConfigurableSubId();   // stands for one date in the calendar
        for (const auto& [name, value] : setting->GetPlayerProgressAdditionalData()) entries[key + "." + name] = value;
    }
}

}  // namespace Corvex
