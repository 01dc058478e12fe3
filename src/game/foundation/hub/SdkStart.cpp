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

void DeleteForgottenPlayer(const CommonSettings& settings) {
    std::error_code error;
    if (!std::filesystem::exists(settings.applicationDataPath / forgottenMark, error)) return;
    std::filesystem::remove_all(settings.applicationCachePath, error);
    std::filesystem::remove_all(settings.applicationDataPath, error);
}

bool AddContext(LogInfo& info) {
    static constexpr auto getContext = [] { return LogContextHandler::GetContext().value_or(""); };
    if (!info.logContext) info.logContext = getContext;
    return true;
}

void AddCategory(const std::string& prefix, int level) {
    const auto known = static_cast<LogLevel>(level);
    if (!Engine::GetEnumNames<LogLevel>().contains(known)) throw Engine::JsonError(fmt::format("unknown log level: {}", level));
    if (!LoggerManager::GetCategories().contains(prefix)) LoggerManager::AddCategory(prefix, known);
}

}  // namespace

void StartSdk() {
    Engine::Guard([] {
        Vantor::CommonSdk::Scope::ResetDefault();   // needed if the game restarts within the same process
        const auto settings = MakeSettings();
        DeleteForgottenPlayer(*settings);
        LoggerManager::SetDefaultLogLevel(LogLevel::None);
        EngineCommonService::Init(settings);
        for (const char* writer : {"Engine", "Service"}) LoggerManager::SetDefaultLogLevel(LogLevel::Error, writer);
        LoggerManager::SetLogFilter(AddContext);
        LogContextHandler::GetContext();   // the first call always returns null; with this call, even the first error has a context
        TimeLogger::write = [&log = LoggerManager::GetLogger("Corvex.TimeLogger")](const std::string& marks) {
            log.Debug(marks, "FireLog");
        };
    }, "while starting the SDKs");
}

void ForgetPlayerInSdk() {
    Engine::Guard([] {
        const auto& folder = EngineCommonService::GetServices()->settings->applicationDataPath;
        Engine::Files::Write(folder / forgottenMark, "");
    }, "while marking the player's SDK data for deletion");
}

void AddSdkLogLevels(const std::string& data) {
    constexpr std::string_view where = "in the log levels of the configuration";
    Engine::Guard([&] {
        const auto levels = Engine::Json::parse(data);
        for (auto& [prefix, level] : Engine::CheckType(levels, Engine::Json::value_t::object).items()) {
            Engine::Guard([&] { AddCategory(prefix, Engine::FromJson<int>(level)); }, where);
        }
    }, where);
}

}  // namespace Corvex
