#include <algorithm>

#include "engine/scene/Fields.h"
#include "game/debug/DebugMenu.h"
#include "game/debug/DebugRows.h"
#include "game/debug/SegmentationDump.h"
#include "game/events/EventManager.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {
namespace {

std::string GetDate(std::int64_t milliseconds) {
    return Extension::DateTimeExtension::ToCultureString(Engine::UtcTime(std::chrono::milliseconds(milliseconds)));
}
const char* GetWord(bool value) { return value ? "True" : "False"; }

}  // namespace

// An event of the calendar. All of one type share a saved state, so starting one ends the other.
class DebugCorvexEventInfo : public BaseInfoItem {
public:
    void Init(EventManager::Record newEvent, EventSetting& newSetting, DebugMenu& newMenu) {
        event = std::move(newEvent);
        eventSetting = &newSetting;
        menu = newMenu;
        Refresh();
    }
    void Refresh() {
        const bool isActive = eventSetting->IsConfigurableActive() && eventSetting->GetRecord() == event.get();
        Show({event->id, Describe(), event->FitsSegmentation(true), isActive});
    }
    void Activate() override {
        Deactivate();
        DataFramework::Get<EventManager>()->ActivateEvent(*eventSetting, *event, Placements::DebugMenu, "DebugMenu", true);
        Refresh();
        menu->CloseDebugMenu();
    }
    void Deactivate() override {
        DataFramework::Get<EventManager>()->DisableEvent(Placements::DebugMenu, "DebugMenu", *eventSetting, event.get());
        Refresh();
    }

    using BaseInfoItem::Describe;

private:
    std::string Describe() const {
        const std::int64_t started = eventSetting->GetStartedTimestamp().GetValue();
        const auto cooldown = eventSetting->GetCooldownUntilDateTime();
        std::string text = fmt::format("Config:\n- id: {}\n- name: {}\n- type: {}\n- startCron: {}\n- endCron: {}\n", event->numericId, event->id,
                                       event->GetConfigurableType(), event->start.startCron, event->end.endCron);
        text += fmt::format("Settings:\n- isActive: {}\n- isAssigned: {}\n- startTimestamp: {}\n- endTimestamp: {}\n",
                            GetWord(eventSetting->IsConfigurableActive()), GetWord(eventSetting->IsAssigned()),
                            GetDate(event->GetStartTimestamp()), GetDate(event->GetEndTimestamp()));
        text += fmt::format("- startedTimestamp: {}\n- expectedEndTimestamp: {}\n- cooldownUntil: {}\n", started ? GetDate(started) : "Not started",
                            GetDate(eventSetting->GetEndTimestamp(*event, false)),
                            cooldown ? Extension::DateTimeExtension::ToCultureString(*cooldown) : "Not on cooldown");
        return text + FillSegmentations(event->segmentationId, SegmentationLines::OfEvents);
    }

    EventManager::Record event;
    EventSetting* eventSetting = nullptr;   // of the player's progress, which outlives the menu
    Engine::Handle<DebugMenu> menu;
};
REGISTER_COMPONENT(DebugCorvexEventInfo)

class DebugCorvexEventsTab : public DebugMenuTab {
public:
    void Refresh() override {
        const auto& events = DataFramework::Get<EventManager>()->GetParsedCorvexEvents();
        if (shown != events) GenerateEvents(events);
        for (const auto& row : GetComponentsInChildren<DebugCorvexEventInfo>(true)) {
            if (row->GetObject().IsActiveSelf()) row->Refresh();
        }
    }
    void DeactivateAll() {
        for (const auto& row : GetComponentsInChildren<DebugCorvexEventInfo>(true)) row->Deactivate();
    }

    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        AUTHORED(fields, rows);
        fields.Method("DeactivateAll", &DebugCorvexEventsTab::DeactivateAll);
    }

private:
    void GenerateEvents(const std::vector<EventManager::Record>& events) {
        shown = events;
        ClearDebugRows(*rows);
        const auto settings = GetPlayer().GetProgress().GetEvents();
        for (const auto& event : events) {
            const auto setting = std::ranges::find_if(settings, [&](const EventSetting* each) { return event->type == each->GetEventType(); });
            if (setting != settings.end()) AddDebugRow<DebugCorvexEventInfo>(*rows).Init(event, **setting, *debugMenu);
        }
    }

    std::vector<EventManager::Record> shown;   // a reload brings others
    Engine::Handle<Engine::Transform> rows;
};
REGISTER_COMPONENT(DebugCorvexEventsTab)

}  // namespace Corvex
