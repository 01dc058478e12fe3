#include "sdk/common/logging/LogWriters.h"

#include <chrono>
#include <iostream>

#include <fmt/chrono.h>

#include "engine/core/Log.h"

namespace Vantor::CommonSdk {
namespace {

constexpr std::string_view levelNames[] = {"TRACE", "DEBUG", "INFO", "WARN", "ERROR", "NONE"};

}  // namespace

// Returns a log record as text: a line with its time, level, place and message, and the exception on further lines.
std::string FormatLogLine(const LogInfo& info) {
    const std::chrono::sys_time time{std::chrono::milliseconds(info.timestamp)};
    std::string line = fmt::format("{:%Y-%m-%dT%H:%M:%SZ} {:>6} {}.{}:{} {}", fmt::gmtime(time),
                                   levelNames[static_cast<int>(info.level)], info.category, info.place.method,
                                   info.place.line, info.message.Get());
    if (info.exception) line += '\n' + Engine::DescribeError(info.exception) + '\n' + GetStack(info.exception);
    return line;
}

// Log records can have an exception. If a record only needs a stack trace, its exception is a StackTraceException, which contains
// nothing else. This returns that stack trace, or an empty text for real exceptions, which have none.
std::string GetStack(const std::exception_ptr& error) {
    if (!error) return {};
    try {
        std::rethrow_exception(error);   // there is no other way to find out its type
    } catch (const StackTraceException& trace) {
        return trace.GetStack();
    } catch (...) {
        return {};
    }
}

// Writes a log record of the SDKs to the log of the engine.
void EngineLoggerWriter::Write(const LogInfo& info) {
    if (info.level == LogLevel::None) return;
    const auto type = info.level == LogLevel::Error  ? Engine::LogType::Error
                      : info.level == LogLevel::Warn ? Engine::LogType::Warning
                                                     : Engine::LogType::Log;
    Engine::Log::Write(type, std::string(tag) + FormatLogLine(info));
}

void ConsoleLoggerWriter::Write(const LogInfo& info) {
    if (info.level == LogLevel::None) return;
    (info.level >= LogLevel::Warn ? std::cerr : std::cout) << FormatLogLine(info) + '\n';
}

}  // namespace Vantor::CommonSdk
