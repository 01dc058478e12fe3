#pragma once

#include <atomic>

#include "sdk/common/logging/LoggerManager.h"

namespace Vantor::CommonSdk {

// The log of one class of the SDKs. The category is the dotted name of the class:
//
//     const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Http.CachedHttpService");
//     log.Debug([&] { return fmt::format("Cache miss for {}", uri); });
//
// If a message must be formatted first, pass a function. It is only called if a writer takes the record.
class Logger {
public:
    explicit Logger(std::string category) : category(std::move(category)) {}

    void Log(LogLevel level, const std::exception_ptr& error, const LogText& message, const LogOptions& options = {},
             LogPlace place = {}) const;

    void Error(const std::exception_ptr& error, const LogText& message, LogPlace place = {}) const {
        Log(LogLevel::Error, error, message, {}, place);
    }
    void Warn(const std::exception_ptr& error, const LogText& message, LogPlace place = {}) const {
        Log(LogLevel::Warn, error, message, {}, place);
    }
    void Error(const LogText& message, LogPlace place = {}) const { Log(LogLevel::Error, {}, message, {}, place); }
    void Warn(const LogText& message, LogPlace place = {}) const { Log(LogLevel::Warn, {}, message, {}, place); }
    void Info(const LogText& message, LogPlace place = {}) const { Log(LogLevel::Info, {}, message, {}, place); }
    void Debug(const LogText& message, LogPlace place = {}) const { Log(LogLevel::Debug, {}, message, {}, place); }
    void Trace(const LogText& message, LogPlace place = {}) const { Log(LogLevel::Trace, {}, message, {}, place); }

    // Returns true if a writer takes records of this level. The log filter can still drop them.
    bool IsEnabled(LogLevel level, std::string_view method = __builtin_FUNCTION()) const;

    const std::string& GetCategory() const { return category; }

private:
    friend class LoggerManager;

    const std::string category;
    // Cached by LoggerManager: the lowest level that any writer accepts, and the version of the settings for which this is true.
    mutable std::atomic<std::uint64_t> takenLevels = 0;
};

}  // namespace Vantor::CommonSdk
