#include "sdk/common/settings/CommonSdkPrefs.h"

#include "engine/core/Barrier.h"
#include "sdk/common/logging/LoggerManager.h"
#include "sdk/common/settings/VantorPrefs.h"

namespace Vantor::CommonSdk {

// Returns the preferences of the SDKs, which are read from their file once.
const CommonSdkPrefs& CommonSdkPrefs::Get() {
    static const CommonSdkPrefs prefs = [] {
        // If the file is invalid, the SDKs must start anyway. Otherwise the player would have no id. Guard() then logs the error in
        // the engine's log, and the SDKs log nothing, because the file would tell them what to log.
        CommonSdkPrefs read;
        const auto readAll = [&] { read = ReadPrefs<CommonSdkPrefs>("commonSdk"); };
        if (!Engine::Guard(readAll, "reading the SDKs' preferences")) read.defaultLogLevel = LogLevel::None;
        return read;
    }();
    return prefs;
}

// Sets the log levels: first those for all environments, and then those for this environment, which replace them.
void CommonSdkPrefs::SetLoggers(RuntimeEnvironment environment) const {
    static const std::map<RuntimeEnvironment, LoggingEnvironment> sections = {
        {RuntimeEnvironment::Development, LoggingEnvironment::Development},
        {RuntimeEnvironment::Qa1, LoggingEnvironment::Qa},
        {RuntimeEnvironment::Staging, LoggingEnvironment::Staging},
        {RuntimeEnvironment::Production, LoggingEnvironment::Production},
    };
    LoggerManager::SetDefaultLogLevel(defaultLogLevel);
    LoggerManager::ClearCategories();
    for (const auto section : {LoggingEnvironment::All, sections.at(environment)}) {
        const auto levels = logLevels.find(section);
        if (levels == logLevels.end()) continue;
        for (auto& [prefix, level] : levels->second) LoggerManager::AddCategory(prefix, level);
    }
}

}  // namespace Vantor::CommonSdk
