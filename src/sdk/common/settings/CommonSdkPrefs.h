#pragma once

#include <chrono>
#include <map>
#include <string>

#include "sdk/common/logging/LogInfo.h"
#include "sdk/common/utils/StorageValue.h"

namespace Vantor::CommonSdk {

enum class RuntimeEnvironment { Development, Qa1, Staging, Production };
enum class LoggingEnvironment { All, Development, Qa, Staging, Production };

// Default values for the settings of all SDKs. They can be changed in "vn-settings/commonSdk.json", where durations are
// in milliseconds.
struct CommonSdkPrefs {
    using Levels = std::map<std::string, LogLevel>;   // the keys are prefixes of categories

    std::map<LoggingEnvironment, Levels> logLevels;
    LogLevel defaultLogLevel = LogLevel::Info;
    bool disablePrefsLogConfig = false;   // if true, SetLoggers() isn't called

    int networkStateMaxFailures = 5;
    std::chrono::milliseconds networkStateFailureWindow = std::chrono::seconds(10);
    std::chrono::milliseconds networkStateRecheckDelay = std::chrono::minutes(1);

    std::chrono::milliseconds httpServiceTimeout = std::chrono::seconds(10);
    std::chrono::milliseconds httpCacheMaxAge = std::chrono::hours(1);
    int httpCacheMaxSize = 10'000;
    DecimalStorageValue httpCacheMaxStorageBytes = {100'000'000, DecimalStorageUnits::MB};
    std::chrono::milliseconds httpCachePruneFrequency = std::chrono::minutes(15);

    int logServiceCacheSize = 100;
    std::chrono::milliseconds logServiceMinLatency{100};
    std::chrono::milliseconds logServiceMaxLatency{250};
    std::chrono::milliseconds logServiceHttpTimeout{5000};
    std::chrono::milliseconds logServiceRetryBackoff{30'000};
    LogLevel logServiceMinLogLevel = LogLevel::Info;
    bool logServiceEngineLogs = false;
    bool logServiceLocalPersistence = true;

    static const CommonSdkPrefs& Get();   // if the file is invalid, returns default values and turns logging off

    // Replaces the log levels of all categories with those for the environment.
    void SetLoggers(RuntimeEnvironment environment) const;
};

}  // namespace Vantor::CommonSdk
