#pragma once

#include <optional>
#include <string>

#include "game/analytics/records/AnalyticsData.h"
#include "game/state/liveops/ConfigurableSetting.h"
#include "game/config/liveops/CorvexEvent.h"

namespace Corvex {

// The saved state of a timed event. Each kind derives its own, and tells analytics of its progress.
class EventSetting : public ConfigurableSetting {
public:
    using AdditionalData = AnalyticsDataDispatching::AnalyticsDict;   // of AnalyticsDataEntry

    EventSetting(UserProgress& userProgress, std::string name, CorvexEvent::EventTypes eventType);

    CorvexEvent::EventTypes GetEventType() const { return eventType; }
    const CorvexEvent* GetRecord() const;   // to which it belongs, while the calendar has it; else null

    bool TryValidate();                     // ends it if it is over, and tells whether it goes on

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void UpdateEventState(const CorvexConfigurable& event, std::optional<Placements> placement,
                          const std::string& reason, const AdditionalData& additionalData = {});

    virtual std::string GetEventCompleteType() const;
    virtual AdditionalData GetPlayerProgressAdditionalData() const { return {}; }

private:
    void FireProgression(vn::analytics::event::GameTaskTimeline timeline, std::optional<Placements> placement,
                         const std::string& reason, const AdditionalData& additionalData = {});

    CorvexEvent::EventTypes eventType;
};

}  // namespace Corvex
