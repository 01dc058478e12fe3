#include "sdk/common/settings/CommonSdkPrefs.h"

#include "engine/core/Barrier.h"
#include "sdk/common/logging/LoggerManager.h"
#include "sdk/common/settings/VantorPrefs.h"

namespace Vantor::CommonSdk {
namespace {

// Reads the preferences of the SDKs from a file in the game. If the file is invalid, returns default values: the SDKs must start
// anyway, or the player would have no id.
CommonSdkPrefs ReadOrDefault() {
    CommonSdkPrefs prefs;
    const auto read = [&] { prefs = ReadPrefs<CommonSdkPrefs>("commonSdk"); };
    const bool isValid = Engine::Guard(read, "reading the SDKs' preferences");   // writes errors to the engine's log
    if (!isValid) prefs.defaultLogLevel = LogLevel::None;   // the file would say what the SDKs log, so they log nothing
    return prefs;
}

}  // namespace

// Returns the preferences of the SDKs, for example how long they wait for a server. The first call reads them from a file.
const CommonSdkPrefs& CommonSdkPrefs::Get() {
    static const CommonSdkPrefs prefs = ReadOrDefault();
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
