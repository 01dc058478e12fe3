#include "sdk/common/logging/Logger.h"

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

// Passes a log record to all writers that accept its level. The filter always gets it first, even if no writer does.
void Logger::Log(LogLevel level, const std::exception_ptr& error, const LogText& message, const LogOptions& options,
                 LogPlace place) const {
    LogInfo info{level, category, message, options.context, error, place,
                 TimeFunctions::GetInstance()->GetCurrentTimeMillis(), {}};
    const bool isKept = LoggerManager::Filter(info);   // can also change the record
    if (!isKept || info.level == LogLevel::None) return;
    // MayTake() quickly sorts out most records that no writer accepts. GetWriters() also knows the settings for single methods.
    if (LoggerManager::IsSuppressed(info) || !LoggerManager::MayTake(*this, info.level)) return;
    const LoggerManager::Busy busy;   // suppresses the records that writing this one would cause
    const auto writers = LoggerManager::GetWriters(*this, info.level, info.place.method);
    if (writers.empty()) return;

    info.id = Engine::Random::MakeGuid();
    if (options.hasStack && !info.exception) {
        info.exception = std::make_exception_ptr(StackTraceException(Engine::CurrentStackTrace(/*skip=*/1)));
    }
    for (auto& writer : writers) {
        try {
            writer->Write(info);
        } catch (...) {
            Engine::Log::Write(Engine::LogType::Error, GetMessage(std::current_exception()));
        }
    }
}

bool Logger::IsEnabled(LogLevel level, std::string_view method) const {
    return LoggerManager::MayTake(*this, level) && !LoggerManager::GetWriters(*this, level, method).empty();
}

}  // namespace Vantor::CommonSdk
