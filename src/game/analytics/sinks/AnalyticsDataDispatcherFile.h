#pragma once

#include <fstream>

#include "game/analytics/hub/AnalyticsEvent.h"

namespace Corvex::AnalyticsDataDispatching {

// Writes every event into a file of the player's data folder, begun anew at each start. It shows developers what the
// game reports.
class AnalyticsDataDispatcherFile : public AnalyticsDataDispatcherBase {
public:
    explicit AnalyticsDataDispatcherFile(AnalyticsDataDispatcher& analytics);

private:
    void OnEvent(const AnalyticsEventArgs<>& e);

    std::ofstream file;
};

}  // namespace Corvex::AnalyticsDataDispatching
