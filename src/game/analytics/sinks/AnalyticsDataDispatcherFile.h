#pragma once

#include <fstream>

#include "game/analytics/hub/AnalyticsEvent.h"

namespace Corvex::AnalyticsDataDispatching {

// Writes all events to the file "analytics.txt" in the data folder, so that developers can see them. Each start
// overwrites the file.
class AnalyticsDataDispatcherFile : public AnalyticsDataDispatcherBase {
public:
    explicit AnalyticsDataDispatcherFile(AnalyticsDataDispatcher& analytics);

private:
    void OnEvent(const AnalyticsEventArgs<>& e);

    std::ofstream file;
};

}  // namespace Corvex::AnalyticsDataDispatching
