#pragma once

#include "engine/core/Object.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {

namespace AnalyticsDataDispatching {
class AnalyticsDataDispatcher;
}

// Reports warnings and errors to analytics.
class LoggerAnalytics : public ILogger {
public:
    explicit LoggerAnalytics(Engine::Handle<AnalyticsDataDispatching::AnalyticsDataDispatcher> analytics);

    void Log(const LogInfo& logInfo) override;

private:
    Engine::Handle<AnalyticsDataDispatching::AnalyticsDataDispatcher> analytics;
};

}  // namespace Corvex
