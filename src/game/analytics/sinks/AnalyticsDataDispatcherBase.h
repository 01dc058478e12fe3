#pragma once

namespace Corvex::AnalyticsDataDispatching {

class AnalyticsDataDispatcher;

// Base class of sinks. A sink subscribes to events and passes them on to one service. After subscribing, it calls
// InvokeMissingEvents() to catch up on the latest events.
class AnalyticsDataDispatcherBase {
public:
    virtual ~AnalyticsDataDispatcherBase() = default;

    static AnalyticsDataDispatcher& GetAnalytics();

protected:
    void InvokeMissingEvents();
};

}  // namespace Corvex::AnalyticsDataDispatching
