#pragma once

#include "engine/scene/Routine.h"

namespace Corvex {

// Asks the player how their data may be used, and then starts the ads. AnalyticsDataDispatcher calls this after
// starting the other services.
class IAdsStart {
public:
    virtual ~IAdsStart() = default;
    virtual Engine::Routine StartWithConsent() = 0;
};

}  // namespace Corvex
