#include <algorithm>

#include "engine/scene/Fields.h"
#include "game/debug/DebugInfoItem.h"
#include "game/debug/DebugListTab.h"
#include "game/debug/SegmentationDump.h"
#include "game/events/EventManager.h"
#include "game/events/WelcomeWagonManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

// An event in the debug menu. All events of the same type share one saved state, so starting one event ends the others.
class DebugCorvexEventInfo : public BaseInfoItem {
public:
    DebugCorvexEventInfo(EventManager::Record event, EventSetting& setting) : event(std::move(event)), setting(setting) {}

    // Returns what the debug menu shows in the row of this event. The row is green if the event is meant for players like this one,
    // and red if not. Testers can start the event if it isn't active, and end it if it is.
    State GetState() override {
        const bool isForPlayer = event->FitsSegmentation();
        // All events of the same type share `setting`, which saves the player's progress. So it may belong to another event now.
        // Compare the ids, because the game has a new record of the same event each time the server sends the calendar.
        const bool isSettingOfThisEvent = setting.GetNumericId() == event->numericId && setting.GetId() == event->id;
        return {.name = event->id,
                .info = Describe(),
                .color = isForPlayer ? ValidSegmentationColor : InvalidSegmentationColor,
                .isActive = isSettingOfThisEvent && setting.IsConfigurableActive()};
    }
    bool Activate() override {
        Deactivate();
        DataFramework::Get<EventManager>()->ActivateEvent(setting, *event, Placements::DebugMenu, "DebugMenu", /*force=*/true);
        return true;
    }
    void Deactivate() override {
        DataFramework::Get<EventManager>()->DisableEvent(Placements::DebugMenu, "DebugMenu", setting, event.get());
    }

private:
    // Returns the text that testers see when they unfold the row of this event: its configuration, what is saved about it, its
    // dates, and whether it is meant for players like this one.
    std::string Describe() {
        const std::string config =
            fmt::format("Config:\n- id: {}\n- name: {}\n- type: {}\n- startCron: {}\n- endCron: {}\n", event->numericId,
                        event->id, event->GetConfigurableType(), event->start.startCron, event->end.endCron);
        const std::string saved = fmt::format("Settings:\n- isActive: {}\n- isAssigned: {}\n",
                                              ToWord(setting.IsConfigurableActive()), ToWord(setting.IsAssigned()));
        const std::string times = DescribeTimes(*event, setting);
        const std::string targetGroup = DescribeSegmentation(event->segmentationId, SegmentationLines::OfEvents);
        return config + saved + times + targetGroup;
    }

    EventManager::Record event;
    EventSetting& setting;   // part of the player's progress, which lives longer than the menu
};

// The event for players who come back after a long time. In the debug menu, it starts for everybody.
class DebugWelcomeWagonInfo : public BaseInfoItem {
public:
    explicit DebugWelcomeWagonInfo(EventManager::Record event) : event(std::move(event)) {}

    // Returns what the debug menu shows in the row of this event. The row is green if the event is meant for players like this one,
    // and red if not.
    State GetState() override {
        const bool isForPlayer = event->FitsSegmentation();
        return {.name = event->id,
                .info = Describe(),
                .color = isForPlayer ? ValidSegmentationColor : InvalidSegmentationColor,
                .isActive = false};   // even if the event is running, so that testers can start it again
    }
    bool Activate() override {
        CommandLibrary::Commands::RunOn(GetManager().TryTriggerWelcomeWagon(/*ignoreCooldown=*/true),
                                        Popup::PopupManager::GetInstance());
        return true;
    }

private:
    static WelcomeWagonManager& GetManager() { return *DataFramework::Get<WelcomeWagonManager>(); }

    static std::string ToTimeSpan(std::int64_t seconds) {   // for example "2.05:30:00" for 2 days, 5 hours and 30 minutes
        const std::string days = seconds >= 86400 ? fmt::format("{}.", seconds / 86400) : "";
        return days + fmt::format("{:02}:{:02}:{:02}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
    }
    // Players who return after a long time get a gift, and easier levels for some days ("win chance gain"). Returns the text that
    // testers see when they unfold the row of this event: what is saved about it, and its configuration.
    static std::string Describe() {
        UserSettings& settings = GetPlayer().GetSettings();
        std::string text = fmt::format(
            "Is Active: {}\nActive until: {}\nTriggered at: {}\nWin Chance Gain Setting: {}\n", ToWord(GetManager().IsActive()),
            ToDate(settings.GetWelcomeWagonActiveUntil().GetValue()), ToDate(settings.GetWelcomeWagonTriggeredAt().GetValue()),
            settings.GetWelcomeWagonWinChance().GetValue());
        const auto wagon = GetManager().GetConfig();
        if (!wagon) return text + "Config Null\n";
        text += fmt::format("Duration: {}\n", ToTimeSpan(wagon->end.durationInMs.value_or(0) / 1000));
        const auto minAbsence = wagon->GetCooldownSeconds(/*index=*/0);   // how long players must be away for the gift
        if (minAbsence) text += fmt::format("Cooldown: {}\n", ToTimeSpan(*minAbsence));
        return text + fmt::format("Reward: {}\nWin Chance Gain Config: {}\nCurrent Win Chance Gain: {}\n", wagon->bundleId,
                                  wagon->winChanceGain, GetManager().GetAdditionalWinChance());
    }

    EventManager::Record event;
};

class DebugCorvexEventsTab : public DebugListTab {
public:
    void DeactivateAll() {
        for (const auto& row : GetComponentsInChildren<DebugInfoRow>(/*withInactive=*/true)) row->Deactivate();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        fields.AddMethod("DeactivateAll", &DebugCorvexEventsTab::DeactivateAll);
    }

protected:
    // Adds a row for each event in the calendar whose type has a saved state (EventSetting), and for the gift for returning
    // players.
    void AddRows() override {
        const auto& settings = GetPlayer().GetProgress().GetEvents();
        for (const auto& event : DataFramework::Get<EventManager>()->GetParsedCorvexEvents()) {
            if (event->type == CorvexEvent::EventTypes::WelcomeWagon) {
                Add<DebugInfoRow>().Init(std::make_shared<DebugWelcomeWagonInfo>(event));
            }
            const auto setting = std::ranges::find(settings, event->type, &EventSetting::GetEventType);
            if (setting != settings.end()) Add<DebugInfoRow>().Init(std::make_shared<DebugCorvexEventInfo>(event, **setting));
        }
    }
};
REGISTER_COMPONENT(DebugCorvexEventsTab)

}  // namespace Corvex
