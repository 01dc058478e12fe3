#pragma once

#include "game/analytics/hub/AnalyticsEvent.h"

namespace Corvex::AnalyticsDataDispatching {

struct AnalyticsJsonData;

// Reports all events to the collector of the Vantor SDKs, each with its name, its record and the player's data.
//
// The collector also has special types for many events. The functions in collector/ report these events again, as
// records of these types.
class AnalyticsDataDispatcherVN : public AnalyticsDataDispatcherBase {
public:
    explicit AnalyticsDataDispatcherVN(AnalyticsDataDispatcher& analytics);

    // Reports an event under another name.
    void OnUnspecificEvent(std::string_view eventName, const AnalyticsEventArgs<>& e) {
        RecordEvent({eventName, e.eventData, e.player});
    }

private:
    void RegisterOnEvents(AnalyticsDataDispatcher& analytics);
    void RecordEvent(const AnalyticsEventArgs<>& e);
    void OnAdjustAttributionChanged(const AnalyticsEventArgs<AnalyticsJsonData>& e);
};

}  // namespace Corvex::AnalyticsDataDispatching
