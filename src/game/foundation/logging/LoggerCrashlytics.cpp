#include "game/foundation/logging/LoggerCrashlytics.h"

#include "engine/core/Enum.h"
#include "game/foundation/logging/LogInfo.h"

namespace Corvex {

std::shared_ptr<ICrashReporter> ICrashReporter::instance;

// Sends exceptions to the crash reporting service. All other entries are only kept there, and added to the next report.
void LoggerCrashlytics::Log(const LogInfo& logInfo) {
    if (!ICrashReporter::instance) return;
    if (logInfo.type != Engine::LogType::Exception) return ICrashReporter::instance->Log(logInfo.ToString());

    const bool holdsReport = logInfo.logCode == Logger::LogCode::IOSCrashReport;   // the message is a stack trace
    ICrashReporter::instance->LogException({
        .message = logInfo.message,
        .stackTrace = holdsReport ? logInfo.message : logInfo.GetFormattedCallstack(),
        .data = {{"Type", Engine::ToName(logInfo.type)},
                 {"Code", Engine::ToName(logInfo.logCode)},
                 {"Details", logInfo.details},
                 {"Position", logInfo.GetPosition()},
                 {"IsMainThread", logInfo.cameFromMainThread ? "True" : "False"}},
    });
}

}  // namespace Corvex
