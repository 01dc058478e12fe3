#include "sdk/common/logging/Logger.h"

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

// Adds a record to the log of the SDKs. The record goes to several writers, for example to one that sends it to the publisher. Each
// writer only gets the levels that it accepts.
void Logger::Log(LogLevel level, const std::exception_ptr& error, const LogText& message, const LogOptions& options,
                 LogPlace place) const {
    LogInfo info{level, category, message, options.context, error, place,
                 TimeFunctions::GetInstance()->GetCurrentTimeMillis(), {}};
    const bool isKept = LoggerManager::Filter(info);   // the game can change or drop each record, even if no writer accepts it
    if (!isKept || info.level == LogLevel::None) return;
    // A writer can send the record to the publisher. The common SDK, which does that, logs its web requests. Sending these records
    // would cause new ones, without an end. So records of the common SDK are dropped as long as any `busy` (see below) exists.
    if (LoggerManager::IsSuppressed(info)) return;
    if (!LoggerManager::MayTake(*this, info.level)) return;   // a quick test, which sorts out most unwanted records
    const LoggerManager::Busy busy;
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
