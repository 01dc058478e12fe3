#include "game/analytics/hub/LoggerAnalytics.h"

#include "engine/core/Enum.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/LogInfo.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

LoggerAnalytics::LoggerAnalytics(Engine::Handle<AnalyticsDataDispatcher> analytics) : analytics(analytics) {
    Assertions::Assert::IsTrue(static_cast<bool>(analytics), "analytics != null");
}

// Reports a log message as an analytics event, with its position and stack trace. Analytics gets the whole message of a
// RemoteProviderException, and only the beginning of all others.
void LoggerAnalytics::Log(const LogInfo& logInfo) {
    if (logInfo.type == Engine::LogType::Log || !analytics) return;   // neither a warning nor an error
    const bool keepWholeMessage = logInfo.message.starts_with("RemoteProviderException");
    const bool isCrashReport = logInfo.logCode == Logger::LogCode::IOSCrashReport;   // the message is a stack trace
    AnalyticsLogData data;
    data.logType = logInfo.type;   // only for FireLogEvent(); the analytics services get the name of the type
    data.SetType(Engine::ToName(logInfo.type))
        .SetCode(Engine::ToName(logInfo.logCode))
        .SetMessage(keepWholeMessage ? logInfo.message : logInfo.GetTruncatedMessage())
        .SetDetails(logInfo.GetTruncatedDetails())
        .SetPosition(logInfo.GetPosition())
        .SetIsMainThread(logInfo.cameFromMainThread)
        .SetStackTrace(isCrashReport ? logInfo.message : logInfo.GetFormattedCallstack());
    analytics->FireLogEvent(std::move(data), AnalyticsFireMode::Instant);
}

}  // namespace Corvex
