#pragma once

#include "sdk/common/logging/LoggerManager.h"

namespace Vantor::CommonSdk {

// "2026-12-23T06:10:00Z  ERROR Vantor.CommonSdk.Http.CachedHttpService.Request:42 text", with the error in lines below.
std::string FormatLogLine(const LogInfo& info);

std::string GetStack(const std::exception_ptr& error);   // where it has one

// To the engine's log, under a tag by which listeners there know what came from here.
class EngineLoggerWriter : public ILogWriter {
public:
    static constexpr std::string_view tag = "ServiceLoggerWriter: ";

    std::string GetId() const override { return "Engine"; }
    void Write(const LogInfo& info) override;
};

// To the standard streams.
class ConsoleLoggerWriter : public ILogWriter {
public:
    std::string GetId() const override { return "Console"; }
    void Write(const LogInfo& info) override;
};

}  // namespace Vantor::CommonSdk
