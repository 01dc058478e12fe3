#pragma once

#include <map>
#include <memory>
#include <string>

#include "game/foundation/logging/Logger.h"

namespace Corvex {

// An error for the crash reports.
struct CrashlyticsException {
    std::string message;
    std::string stackTrace;
    std::map<std::string, std::string> data;
};

// The service that collects crash reports: what was logged shortly before goes with each.
class ICrashReporter {
public:
    static std::shared_ptr<ICrashReporter> instance;   // none without the service

    virtual ~ICrashReporter() = default;
    virtual void Init(const std::string& projectId, const std::string& version, const std::string& userId) = 0;
    virtual void EnableCollection() = 0;   // of crash reports; installations may have switched it off
    virtual void SetUserId(const std::string& userId) = 0;   // once the player is known
    virtual void SetCustomKey(const std::string& key, const std::string& value) = 0;   // goes with each from now on
    virtual void Log(const std::string& text) = 0;
    virtual void LogException(const CrashlyticsException& exception) = 0;
};

class LoggerCrashlytics : public ILogger {
public:
    void Log(const LogInfo& logInfo) override;
};

}  // namespace Corvex
