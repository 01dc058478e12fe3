#pragma once

#include <memory>

#include "game/analytics/hub/PlayerSnapshots.h"

namespace Corvex::AnalyticsDataDispatching {

class AnalyticsDataDispatcher;

// What the hub needs of the rooms above it: the services that hear of events, and how the player stands at each of them.
class IAnalyticsServices {
public:
    virtual ~IAnalyticsServices() = default;
    virtual void Subscribe(AnalyticsDataDispatcher& analytics) = 0;
    virtual std::shared_ptr<const PlayerSnapshots> TakeSnapshots() = 0;
};

}  // namespace Corvex::AnalyticsDataDispatching
