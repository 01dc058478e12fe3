#include "game/foundation/hub/SdkStart.h"

#include "engine/core/Barrier.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/LogContextHandler.h"
#include "game/foundation/logging/TimeLogger.h"
#include "sdk/common/injection/CommonInjector.h"
#include "sdk/common/logging/Logger.h"

namespace Corvex {
namespace {

using Vantor::CommonSdk::CommonSettings;
using Vantor::CommonSdk::EngineCommonService;
using Vantor::CommonSdk::LoggerManager;
using Vantor::CommonSdk::LogInfo;
using Vantor::CommonSdk::LogLevel;

constexpr const char* gameId = "com.corvexplay.lanternharbor";
constexpr const char* forgottenMark = "player-has-gone";

// Tells the SDKs which game this is, and how much they log.
std::shared_ptr<CommonSettings> MakeSettings() {
    const auto settings = CommonSettings::Create(gameId);
    settings->analyticsGameName = DataFramework::GetGameName();
    settings->applicationVersion = DataFramework::GetAppVersion();
    settings->logServiceEnabled = true;
    settings->prefs.logServiceEngineLogs = true;
    settings->prefs.logServiceMinLogLevel = LogLevel::Trace;
    if (const auto market = DataFramework::GetMarket()) settings->SetAnalyticsMarket(market);
    return settings;
}

// Deletes what the SDKs have saved about the player, if the game was told to forget them: see ForgetPlayerInSdk().
void DeletePlayerDataIfRequested(const CommonSettings& settings) {
    std::error_code error;
    if (!std::filesystem::exists(settings.applicationDataPath / forgottenMark, error)) return;
    // In spite of their names, these folders belong to the SDKs. The game saves the player's progress elsewhere.
    std::filesystem::remove_all(settings.applicationCachePath, error);
    std::filesystem::remove_all(settings.applicationDataPath, error);
}

// Adds the situation in the game to each log entry of the SDKs. Returns true to keep the entry.
bool AddContext(LogInfo& info) {
    static constexpr auto getContext = [] { return LogContextHandler::GetContext().value_or(""); };
    if (!info.logContext) info.logContext = getContext;
    return true;
}

// Sets the log level for all SDK classes whose names start with `prefix`, unless they already have one.
void AddCategory(const std::string& prefix, int level) {
    const auto logLevel = static_cast<LogLevel>(level);
    if (!Engine::GetEnumNames<LogLevel>().contains(logLevel)) throw Engine::JsonError(fmt::format("unknown log level: {}", level));
    if (!LoggerManager::GetCategories().contains(prefix)) LoggerManager::AddCategory(prefix, logLevel);
}

// From now on, the publisher's SDKs write errors to the game's log ("Engine"), and send them to a log service ("Service"). Each
// error comes with its context: what the player was doing, for example which level they were playing.
void LogErrors() {
    for (const char* writer : {"Engine", "Service"}) LoggerManager::SetDefaultLogLevel(LogLevel::Error, writer);
    LoggerManager::SetLogFilter(AddContext);
    LogContextHandler::GetContext();   // the first call always returns null, so make it before there is an error
}

// TimeLogger measures how long the start of the game takes. Lets it write the result to the log of the publisher's SDKs.
void LogStartTimes() {
    TimeLogger::write = [&log = LoggerManager::GetLogger("Corvex.TimeLogger")](const std::string& timestamps) {
        log.Debug(timestamps, /*place=*/"FireLog");
    };
}

}  // namespace

// Called when the game starts. Starts the publisher's SDKs, for example for analytics. They also send errors to a log service. If
// the SDKs can't be started, the game continues without them.
void StartSdk() {
    Engine::Guard([] {
        // If the game has restarted without ending its process, the SDKs of the last start still exist. This removes them.
        Vantor::CommonSdk::Scope::ResetDefault();
        const auto settings = MakeSettings();
        DeletePlayerDataIfRequested(*settings);   // before Init(), which reads this data
        LoggerManager::SetDefaultLogLevel(LogLevel::None);   // log nothing until LogErrors() sets another level
        EngineCommonService::Init(settings);
        LogErrors();
        LogStartTimes();
    }, "while starting the SDKs");
}

// Called when the game forgets who the player is. The next start deletes the data of the SDKs, because they may still write some
// until then.
void ForgetPlayerInSdk() {
    Engine::Guard([] {
        const auto& folder = EngineCommonService::GetServices()->settings->applicationDataPath;
        Engine::Files::Write(folder / forgottenMark, "");
    }, "while marking the player's SDK data for deletion");
}

// Sets log levels that come from the configuration, for example {"Vantor.AuthSdk": 2}. Skips those that are invalid.
void AddSdkLogLevels(const std::string& data) {
    constexpr std::string_view context = "in the log levels of the configuration";
    Engine::Guard([&] {
        const auto levels = Engine::Json::parse(data);
        for (auto& [prefix, level] : Engine::CheckType(levels, Engine::Json::value_t::object).items()) {
            Engine::Guard([&] { AddCategory(prefix, Engine::FromJson<int>(level)); }, context);
        }
    }, context);
}

}  // namespace Corvex
