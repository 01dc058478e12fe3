#pragma once

#include "sdk/common/logging/LoggerManager.h"

namespace Vantor::CommonSdk {

// Returns a line such as "2026-12-23T06:10:00Z  ERROR Vantor.CommonSdk.Http.CachedHttpService.Request:42 text". If
// there is an exception, it follows on further lines.
std::string FormatLogLine(const LogInfo& info);

std::string GetStack(const std::exception_ptr& error);   // empty unless the error is a StackTraceException

// Writes to the engine's log. Each text begins with `tag`, so that listeners of that log can recognize the records of the SDKs.
class EngineLoggerWriter : public ILogWriter {
public:
    static constexpr std::string_view tag = "ServiceLoggerWriter: ";

    std::string GetId() const override { return "Engine"; }
    void Write(const LogInfo& info) override;
};

// Writes warnings and errors to stderr, and everything else to stdout.
class ConsoleLoggerWriter : public ILogWriter {
public:
    std::string GetId() const override { return "Console"; }
    void Write(const LogInfo& info) override;
};

}  // namespace Vantor::CommonSdk
