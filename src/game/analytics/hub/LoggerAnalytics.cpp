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

// Called for each message in the game's log. Reports warnings and errors to the analytics services, so that the developers learn
// what goes wrong on the players' phones.
void LoggerAnalytics::Log(const LogInfo& logInfo) {
    const bool isWarningOrError = logInfo.type != Engine::LogType::Log;
    if (!isWarningOrError || !analytics) return;
    // Messages are cut to 100 characters. This exception is the only one that is reported with its whole text.
    const bool needsWholeMessage = logInfo.message.starts_with("RemoteProviderException");
    const bool isCrashReport = logInfo.logCode == Logger::LogCode::IOSCrashReport;   // the message is a stack trace
    AnalyticsLogData data;
    data.logType = logInfo.type;   // only for FireLogEvent(); the analytics services get the name of the type
    data.SetType(Engine::ToName(logInfo.type))
        .SetCode(Engine::ToName(logInfo.logCode))
        .SetMessage(needsWholeMessage ? logInfo.message : logInfo.GetTruncatedMessage())
        .SetDetails(logInfo.GetTruncatedDetails())
        .SetPosition(logInfo.GetPosition())
        .SetIsMainThread(logInfo.cameFromMainThread)
        .SetStackTrace(isCrashReport ? logInfo.message : logInfo.GetFormattedCallstack());
    analytics->FireLogEvent(std::move(data), AnalyticsFireMode::Instant);
}

}  // namespace Corvex
