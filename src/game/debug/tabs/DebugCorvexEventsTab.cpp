#include <algorithm>

#include "engine/scene/Fields.h"
#include "game/debug/DebugInfoItem.h"
#include "game/debug/DebugListTab.h"
#include "game/debug/SegmentationDump.h"
#include "game/events/EventManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

// An event of the calendar. All of one type share a saved state, so starting one ends the other.
class DebugCorvexEventInfo : public BaseInfoItem {
public:
    DebugCorvexEventInfo(EventManager::Record event, EventSetting& setting) : event(std::move(event)), setting(setting) {}

    State GetState() override {
        const bool isThisEvent = setting.GetRecord() == event.get();
        return {event->id, Describe(), event->FitsSegmentation(true) ? ValidSegmentationColor : InvalidSegmentationColor,
                setting.IsConfigurableActive() && isThisEvent};
    }
    bool Activate() override {
        Deactivate();
        DataFramework::Get<EventManager>()->ActivateEvent(setting, *event, Placements::DebugMenu, "DebugMenu", true);
        return true;
    }
    void Deactivate() override {
        DataFramework::Get<EventManager>()->DisableEvent(Placements::DebugMenu, "DebugMenu", setting, event.get());
    }

private:
    std::string Describe() {
        std::string text = fmt::format("Config:\n- id: {}\n- name: {}\n- type: {}\n- startCron: {}\n- endCron: {}\n", event->numericId, event->id,
                                       event->GetConfigurableType(), event->start.startCron, event->end.endCron);
        text += fmt::format("Settings:\n- isActive: {}\n- isAssigned: {}\n", ToWord(setting.IsConfigurableActive()), ToWord(setting.IsAssigned()));
        return text + DescribeTimes(*event, setting) + FillSegmentations(event->segmentationId, SegmentationLines::OfEvents);
    }

    EventManager::Record event;
    EventSetting& setting;   // of the player's progress, which outlives the menu
};

class DebugCorvexEventsTab : public DebugListTab {
public:
    void DeactivateAll() {
        for (const auto& row : GetComponentsInChildren<DebugInfoRow>(true)) row->Deactivate();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        fields.Method("DeactivateAll", &DebugCorvexEventsTab::DeactivateAll);
    }

protected:
    void AddRows() override {
        const auto settings = GetPlayer().GetProgress().GetEvents();
        for (const auto& event : DataFramework::Get<EventManager>()->GetParsedCorvexEvents()) {
            const auto setting = std::ranges::find_if(settings, [&](const EventSetting* each) { return event->type == each->GetEventType(); });
            if (setting != settings.end()) Add<DebugInfoRow>().Init(std::make_shared<DebugCorvexEventInfo>(event, **setting));
        }
    }
};
REGISTER_COMPONENT(DebugCorvexEventsTab)

}  // namespace Corvex
