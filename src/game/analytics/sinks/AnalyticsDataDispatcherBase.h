#pragma once

namespace Corvex::AnalyticsDataDispatching {

class AnalyticsDataDispatcher;

// A sink: it passes the hub's events on to one service. It subscribes once, asks for what was fired before, and stays.
class AnalyticsDataDispatcherBase {
public:
    virtual ~AnalyticsDataDispatcherBase() = default;

    static AnalyticsDataDispatcher& GetAnalytics();

protected:
    void InvokeMissingEvents();
};

}  // namespace Corvex::AnalyticsDataDispatching
