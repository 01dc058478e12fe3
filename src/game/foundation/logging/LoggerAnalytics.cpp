#include "game/foundation/logging/LoggerAnalytics.h"

#include "engine/core/Enum.h"
#include "game/foundation/hub/ManagersToCome.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/LogInfo.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

LoggerAnalytics::LoggerAnalytics(Engine::Handle<AnalyticsDataDispatcher> analytics) : analytics(analytics) {
    Assertions::Assert::IsTrue(static_cast<bool>(analytics), "analytics != null");
}

void LoggerAnalytics::Log(const LogInfo& logInfo) {
    if (logInfo.type == Engine::LogType::Log || !analytics) return;
    const bool isWhole = logInfo.message.starts_with("RemoteProviderException");
    const bool holdsReport = logInfo.logCode == Logger::LogCode::IOSCrashReport;   // its message is a stack trace
    analytics->FireLogEvent(
        {
            .logType = static_cast<int>(logInfo.type),
            .type = Engine::ToName(logInfo.type),
            .code = Engine::ToName(logInfo.logCode),
            .message = isWhole ? logInfo.message : logInfo.GetTruncatedMessage(),
            .details = logInfo.GetTruncatedDetails(),
            .position = logInfo.GetPosition(),
            .isMainThread = logInfo.cameFromMainThread,
            .stackTrace = holdsReport ? logInfo.message : logInfo.GetFormattedCallstack(),
        },
        AnalyticsFireMode::Instant);
}

}  // namespace Corvex
