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

// The calendar. The configuration has records of timed events, in any number, and the player's progress one saved state
// for each type. A free state takes the first record of its type that fits the player, and keeps it until it is over;
// then it may have to wait, as the record says. When that is asked is up to each feature.
//
// A reload replaces all records: who waits meanwhile keeps his own of `GetParsedCorvexEvents`, or asks again.
class EventManager : public Engine::Component, public IRunningEvents {
public:
    using EventTypes = CorvexEvent::EventTypes;
    using Record = std::shared_ptr<const CorvexEvent>;
    using CorvexEventsFilter = std::function<bool(const CorvexEvent& event)>;

    Engine::Event<> corvexEventsUpdated;

    void ParseEvents();
    const std::vector<Record>& GetParsedCorvexEvents() const override { return parsedCorvexEvents; }

    // The record to which a saved state belongs, or null.
    const CorvexEvent* GetCurrentRecord(const EventSetting& setting) const override { return Find(setting).get(); }

    // Records that no state holds: the last one of its kind that fits now, and the first that passes a test.
    template <class T>
    std::shared_ptr<const T> GetAvailableEvent() const {
        std::shared_ptr<const T> available;
        for (const Record& event : parsedCorvexEvents) {
            auto record = std::dynamic_pointer_cast<const T>(event);
            if (record && record->IsInsideDateRange() && record->FitsSegmentation(true)) available = std::move(record);
        }
        return available;
    }
    template <class T>
    std::shared_ptr<const T> GetEvent(const std::function<bool(const T& event)>& filter) const {
        for (const Record& event : parsedCorvexEvents) {
            auto record = std::dynamic_pointer_cast<const T>(event);
            if (record && filter(*record)) return record;
        }
        return nullptr;
    }
    std::vector<const CorvexEvent*> GetFutureActiveEvent() const override;

    // What a free state of the type would take.
    Record GetFittingConfiguration(EventTypes type, const CorvexEventsFilter& fitsExtraChecks = {}) const;

    // Begins an event if the state is free, or has just become so, and one fits. The routine follows only a beginning.
    CommandLibrary::CommandEnumerator TryActivateEvent(EventSetting& setting, Placements placement = Placements::None,
                                                       CorvexEventsFilter fitsExtraChecks = {},
                                                       CommandLibrary::CommandRoutine onActivationSuccessful = {});
    CommandLibrary::CommandEnumerator TryActivateEvents(Placements placement);
    bool ActivateEvent(EventSetting& setting, const CorvexEvent& event, Placements placement, const std::string& reason,
                       bool force);

    bool TryGoOn(EventSetting& setting);        // with a run that a wrong date has ended, whatever has begun since
    bool TryDisableEvent(EventSetting& setting, Placements placement) override;
    bool CanDisable(const EventSetting& setting) const;   // whether that would free it
    void DisableEvent(Placements placement, const std::string& reason, EventSetting& setting, const CorvexEvent* event);

    void FillEventPlayerProgressAnalytics(AnalyticsDataDispatching::AnalyticsPlayerProgressData& progress) const;

protected:
    void OnCreate() override;

private:
    static UserProgress& GetProgress();
    Record Find(const EventSetting& setting) const;
    Record FindUnfinished(const EventSetting& setting) const;

    std::vector<Record> parsedCorvexEvents;
};

}  // namespace Corvex
