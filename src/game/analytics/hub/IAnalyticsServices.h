#pragma once

#include <memory>

#include "game/analytics/hub/PlayerSnapshots.h"

namespace Corvex::AnalyticsDataDispatching {

class AnalyticsDataDispatcher;

// Gives AnalyticsDataDispatcher access to the services in src/game/reports, whose headers it must not include.
// Subscribe() starts the services.
class IAnalyticsServices {
public:
    virtual ~IAnalyticsServices() = default;
    virtual void Subscribe(AnalyticsDataDispatcher& analytics) = 0;
    virtual std::shared_ptr<const PlayerSnapshots> TakeSnapshots() = 0;
};

}  // namespace Corvex::AnalyticsDataDispatching
