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

    State GetState() override {
        const bool isThisEvent = setting.GetRecord() == event.get();   // all events of one type share a setting
        return {.name = event->id,
                .info = Describe(),
                .color = event->FitsSegmentation() ? ValidSegmentationColor : InvalidSegmentationColor,
                .isActive = isThisEvent && setting.IsConfigurableActive()};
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
    // Returns the event's configuration, what is saved about it, and whether the player belongs to its target group.
    std::string Describe() {
        std::string text =
            fmt::format("Config:\n- id: {}\n- name: {}\n- type: {}\n- startCron: {}\n- endCron: {}\n", event->numericId,
                        event->id, event->GetConfigurableType(), event->start.startCron, event->end.endCron);
        text += fmt::format("Settings:\n- isActive: {}\n- isAssigned: {}\n", ToWord(setting.IsConfigurableActive()),
                            ToWord(setting.IsAssigned()));
        return text + DescribeTimes(*event, setting) + DescribeSegmentation(event->segmentationId, SegmentationLines::OfEvents);
    }

    EventManager::Record event;
    EventSetting& setting;   // part of the player's progress, which lives longer than the menu
};

// The event for players who come back after a long time. In the debug menu, it starts for everybody.
class DebugWelcomeWagonInfo : public BaseInfoItem {
public:
    explicit DebugWelcomeWagonInfo(EventManager::Record event) : event(std::move(event)) {}

    State GetState() override {
        return {.name = event->id,
                .info = Describe(),
                .color = event->FitsSegmentation() ? ValidSegmentationColor : InvalidSegmentationColor,
                .isActive = false};   // so that testers can always start it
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
    // Returns what is saved about this event, and its configuration. The player gets easier levels for some time (the "win
    // chance").
    static std::string Describe() {
        UserSettings& settings = GetPlayer().GetSettings();
        std::string text = fmt::format(
            "Is Active: {}\nActive until: {}\nTriggered at: {}\nWin Chance Gain Setting: {}\n", ToWord(GetManager().IsActive()),
            ToDate(settings.GetWelcomeWagonActiveUntil().GetValue()), ToDate(settings.GetWelcomeWagonTriggeredAt().GetValue()),
            settings.GetWelcomeWagonWinChance().GetValue());
        const auto wagon = GetManager().GetConfig();
        if (!wagon) return text + "Config Null\n";
        text += fmt::format("Duration: {}\n", ToTimeSpan(wagon->end.durationInMs.value_or(0) / 1000));
        if (const auto cooldown = wagon->GetCooldownSeconds(/*index=*/0)) {
            text += fmt::format("Cooldown: {}\n", ToTimeSpan(*cooldown));
        }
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
