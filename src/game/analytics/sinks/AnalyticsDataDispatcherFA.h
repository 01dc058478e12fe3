#pragma once

#include "engine/core/Json.h"

namespace Corvex::AnalyticsDataDispatching {

// Tells Firebase. It is still to come, and so is the configuration that it brings.
class AnalyticsDataDispatcherFA {
public:
    static Engine::Json GetFirebaseRemoteConfigJsonData() { return Engine::Json::object(); }
};

}  // namespace Corvex::AnalyticsDataDispatching
