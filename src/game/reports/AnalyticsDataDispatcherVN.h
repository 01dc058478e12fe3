#pragma once

#include "game/analytics/hub/AnalyticsEvent.h"

namespace Corvex::AnalyticsDataDispatching {

struct AnalyticsJsonData;

// Tells the maker's collector of everything. Each event goes there under its own name, with all that its record and the
// snapshots of the player say. Many go a second time, in words of the collector's own, for which it has reports: those are made
// in collector/.
class AnalyticsDataDispatcherVN : public AnalyticsDataDispatcherBase {
public:
    explicit AnalyticsDataDispatcherVN(AnalyticsDataDispatcher& analytics);

    // Under any name.
    void OnUnspecificEvent(std::string_view eventName, const AnalyticsEventArgs<>& e) {
        RecordEvent({eventName, e.eventData, e.player});
    }

private:
    void RegisterOnEvents(AnalyticsDataDispatcher& analytics);
    void RecordEvent(const AnalyticsEventArgs<>& e);
    void OnAdjustAttributionChanged(const AnalyticsEventArgs<AnalyticsJsonData>& e);
};

}  // namespace Corvex::AnalyticsDataDispatching
