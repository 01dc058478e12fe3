#pragma once

#include <map>
#include <memory>
#include <string>

#include "game/foundation/logging/Logger.h"

namespace Corvex {

// An exception to send to the crash reporting service.
struct CrashlyticsException {
    std::string message;
    std::string stackTrace;
    std::map<std::string, std::string> data;
};

// The crash reporting service. Each report includes the texts that were logged shortly before.
class ICrashReporter {
public:
    static std::shared_ptr<ICrashReporter> instance;   // null if the game has no crash reporting service

    virtual ~ICrashReporter() = default;
    virtual void Init(const std::string& projectId, const std::string& version, const std::string& userId) = 0;
    virtual void EnableCollection() = 0;   // turns crash reports on, in case they were turned off before
    virtual void SetUserId(const std::string& userId) = 0;
    virtual void SetCustomKey(const std::string& key, const std::string& value) = 0;   // included in all later reports
    virtual void Log(const std::string& text) = 0;
    virtual void LogException(const CrashlyticsException& exception) = 0;
};

class LoggerCrashlytics : public ILogger {
public:
    void Log(const LogInfo& logInfo) override;
};

}  // namespace Corvex
