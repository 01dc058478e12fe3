#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/state/ports/IRunningEvents.h"

namespace Corvex {

class EventSetting;
class UserProgress;

namespace AnalyticsDataDispatching {
class AnalyticsPlayerProgressData;
}

// Starts and ends timed events. Only one event of each type can run at a time, because the player has one saved state
// (EventSetting) for each type. If none is running, TryActivateEvent() starts the first event in the configuration that fits the
// player. Each feature calls TryActivateEvent() for its own event.
//
// A record is the configuration of one event. Reloading the configuration replaces all records. Code that needs a record for more
// than one frame must keep a shared pointer from GetParsedCorvexEvents(), or look the record up again.
class EventManager : public Engine::Component, public IRunningEvents {
public:
    using EventTypes = CorvexEvent::EventTypes;
    using Record = std::shared_ptr<const CorvexEvent>;
    using CorvexEventsFilter = std::function<bool(const CorvexEvent& event)>;

    Engine::Event<> corvexEventsUpdated;   // raised when a tester starts an event from the debug menu

    void ParseEvents();
    const std::vector<Record>& GetParsedCorvexEvents() const override { return parsedCorvexEvents; }

    // The record of the event that is running. Null if there is none, or if the configuration no longer contains the event.
    const CorvexEvent* GetCurrentRecord(const EventSetting& setting) const override { return FindRecord(setting).get(); }

    // Returns the event of type T that the calendar has for this player now, or null. If there are several, returns the last one,
    // unlike GetFittingConfiguration(). Use this for events about which nothing is saved. All others first have to start: see
    // TryActivateEvent().
    template <class T>
    std::shared_ptr<const T> GetAvailableEvent() const {
        std::shared_ptr<const T> available;
        for (const Record& event : parsedCorvexEvents) {
            auto record = std::dynamic_pointer_cast<const T>(event);
            if (record && record->IsInsideDateRange() && record->FitsSegmentation()) available = std::move(record);
        }
        return available;
    }
    // The first record of type T for which filter() returns true, or null. The event needn't be running.
    template <class T>
    std::shared_ptr<const T> GetEvent(const std::function<bool(const T& event)>& filter) const {
        for (const Record& event : parsedCorvexEvents) {
            auto record = std::dynamic_pointer_cast<const T>(event);
            if (record && filter(*record)) return record;
        }
        return nullptr;
    }
    std::vector<const CorvexEvent*> GetFutureEvents() const override;

    // The event of this type that could start now, or null.
    Record GetFittingConfiguration(EventTypes type, const CorvexEventsFilter& fitsExtraChecks = {}) const;

    // Ends the current event if it is over. If no event is running after that, starts the next one that fits the player, and then
    // runs onActivationSuccessful.
    CommandLibrary::CommandEnumerator TryActivateEvent(EventSetting& setting, Placements placement = Placements::None,
                                                       CorvexEventsFilter fitsExtraChecks = {},
                                                       CommandLibrary::CommandRoutine onActivationSuccessful = {});
    CommandLibrary::CommandEnumerator TryActivateEvents(Placements placement);
    // Starts the event if the player can have it now. With `force`, always starts it; the debug menu does that.
    bool ActivateEvent(EventSetting& setting, const CorvexEvent& event, Placements placement, const std::string& reason,
                       bool force);

    bool EndIfOver(EventSetting& setting, Placements placement) override;
    bool CanDisable(const EventSetting& setting) const;   // what EndIfOver() would return
    void DisableEvent(Placements placement, const std::string& reason, EventSetting& setting, const CorvexEvent* event);

    void FillEventPlayerProgressAnalytics(AnalyticsDataDispatching::AnalyticsPlayerProgressData& progress) const;

protected:
    void OnCreate() override;

private:
    static UserProgress& GetProgress();
    Record FindRecord(const EventSetting& setting) const;

    std::vector<Record> parsedCorvexEvents;
};

}  // namespace Corvex
