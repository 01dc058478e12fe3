#include "sdk/common/settings/CommonSettings.h"

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "sdk/common/extensions/Paths.h"
#include "sdk/common/logging/LoggerManager.h"
#include "sdk/common/platform/Culture.h"
#include "sdk/common/settings/ServiceHosts.h"

namespace Vantor::CommonSdk {
namespace {

constexpr const char* folder = "com.vantor.mirex";

// Returns the language that the player has chosen in the game, or else the phone's language. If both are unknown, returns
// `otherwise`.
std::string FindLocale(const std::string& otherwise) {
    const std::string preferred = Engine::Preferences::GetText(CommonSettings::gameLocalePref);
    for (const std::string& culture : {preferred, Engine::Platform::GetCulture()}) {
        try {
            if (!culture.empty()) return ParseCulture(culture);
        } catch (const std::invalid_argument&) {   // try the next one
        }
    }
    return otherwise;
}

}  // namespace

// All SDKs share these settings. The constructor fills in what is known about the game and the phone. The game can change all
// values before it passes the settings to the SDKs.
CommonSettings::CommonSettings()
    : applicationVersion(Engine::Platform::GetAppVersion()),
      applicationDataPath(ToCanonicalPath(Engine::Files::GetDataFolder() / folder)),
      applicationCachePath(ToCanonicalPath(Engine::Files::GetTemporaryFolder() / folder)),
      deviceModel(Engine::Platform::GetDeviceModel()), deviceFamily(Engine::Platform::GetDeviceType()),
      osVersion(Engine::Platform::GetSystemName()), prefs(CommonSdkPrefs::Get()) {
    // This already applies to the log of the SDKs. If the game wants another level, it must set it after this.
    LoggerManager::SetDefaultLogLevel(prefs.defaultLogLevel);
}

// Creates the settings that all SDKs share. `mirexGameId` is the publisher's id of the game, which is part of the services'
// addresses.
std::shared_ptr<CommonSettings> CommonSettings::Create(const std::string& mirexGameId) {
    if (mirexGameId.empty()) throw std::invalid_argument("A valid mirexGameId must be specified!");
    const auto settings = std::make_shared<CommonSettings>();
    settings->mirexGameId = mirexGameId;
    return settings;
}

void CommonSettings::SetAnalyticsMarket(std::optional<AnalyticsMarket> market) {
    analyticsMarket = market;
    if (market == AnalyticsMarket::Facebook) deviceFamily = "facebook-cloud-vm";
}

std::chrono::milliseconds CommonSettings::GetTimezoneOffset() const {
    return timezoneOffset.value_or(Engine::Clock::GetLocalOffset(Engine::Clock::GetUtc()));
}

const std::string& CommonSettings::GetApplicationLocale() const {
    if (applicationLocale.empty()) applicationLocale = FindLocale(defaultLocale);
    return applicationLocale;
}
void CommonSettings::SetApplicationLocale(std::string_view culture) { applicationLocale = ParseCulture(culture); }

// Returns the address of the log service. The first call derives it from the environment, unless the game has set an address.
const Uri& CommonSettings::GetLogServiceEndpoint() const {
    if (logServiceEndpoint.IsEmpty()) {
        const ServiceHosts& hosts = ServiceHosts::Get();
        const char* urlEnvironment = runtimeEnvironment == RuntimeEnvironment::Production ? "prd" : "stg";
        logServiceEndpoint =
            fmt::format("https://{}{}.{}/logs/submit", hosts.logServicePrefix, urlEnvironment, hosts.logServiceDomain);
    }
    return logServiceEndpoint;
}

// Returns all settings as JSON, for the log. Values that the game hasn't set are logged as the SDKs will use them.
std::string CommonSettings::ToText() const {
    const Engine::Json json = {
        {"mirexGameId", mirexGameId},
        {"analyticsGameName", analyticsGameName},
        {"analyticsMarket", analyticsMarket ? Engine::Json(Engine::ToName(*analyticsMarket)) : Engine::Json()},
        {"applicationVersion", applicationVersion},
        {"applicationLocale", GetApplicationLocale()},
        {"facebookId", facebookId},
        {"runtimeEnvironment", Engine::ToName(runtimeEnvironment)},
        {"serviceUrlEnvironment", serviceUrlEnvironment},
        {"logServiceEnabled", logServiceEnabled},
        {"logServiceEndpoint", GetLogServiceEndpoint().GetText()},
        {"applicationDataPath", applicationDataPath.string()},
        {"applicationCachePath", applicationCachePath.string()},
        {"deviceModel", deviceModel},
        {"deviceFamily", deviceFamily},
        {"osVersion", osVersion},
        {"timezoneOffset", GetTimezoneOffset().count()},
        {"framesPerThreadCheck", framesPerThreadCheck},
        {"prefs", Engine::ToJson(prefs)},
    };
    // Invalid UTF-8 is replaced, because dump() would otherwise throw.
    return json.dump(/*indent=*/2, ' ', /*ensure_ascii=*/false, Engine::Json::error_handler_t::replace);
}

}  // namespace Vantor::CommonSdk
