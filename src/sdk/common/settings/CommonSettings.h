#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "sdk/common/AnalyticsMarket.h"
#include "sdk/common/http/Uri.h"
#include "sdk/common/settings/CommonSdkPrefs.h"

namespace Vantor::CommonSdk {

// Settings that all SDKs share. The game creates an object, changes some values, and passes it to EngineCommonService::Init().
//
// The constructor also sets the default log level of all SDKs to `prefs.defaultLogLevel`.
class CommonSettings {
public:
    static constexpr const char* gameLocalePref = "gameLocalePreference";

    CommonSettings();
    static std::shared_ptr<CommonSettings> Create(const std::string& mirexGameId);   // throws if the id is empty

    std::string mirexGameId;
    std::string analyticsGameName;
    std::string applicationVersion;
    std::string facebookId;                             // the player's Facebook id, if the game knows it
    RuntimeEnvironment runtimeEnvironment = RuntimeEnvironment::Production;
    std::string serviceUrlEnvironment;                  // if set, replaces "prd" or "stg" in URLs

    std::filesystem::path applicationDataPath, applicationCachePath;
    std::string deviceModel, deviceFamily, osVersion;
    std::string defaultLocale = "en-US";
    int framesPerThreadCheck = 1;

    CommonSdkPrefs prefs;                               // initially the values from vn-settings/commonSdk.json
    bool logServiceEnabled = false;

    const std::optional<AnalyticsMarket>& GetAnalyticsMarket() const { return analyticsMarket; }
    void SetAnalyticsMarket(std::optional<AnalyticsMarket> market);

    // Returns the device's current offset, unless another offset was set.
    std::chrono::milliseconds GetTimezoneOffset() const;
    void SetTimezoneOffset(std::chrono::milliseconds offset) { timezoneOffset = offset; }

    // Returns the locale that was set, or else the one in the player's preferences, or else the device's locale.
    const std::string& GetApplicationLocale() const;
    void SetApplicationLocale(std::string_view culture);   // throws if the culture is unknown

    // Returns the endpoint that was set. If none was set, the first call derives it from `runtimeEnvironment`.
    const Uri& GetLogServiceEndpoint() const;
    void SetLogServiceEndpoint(const Uri& endpoint) { logServiceEndpoint = endpoint; }

    std::string ToText() const;

private:
    std::optional<AnalyticsMarket> analyticsMarket = AnalyticsMarket::Google;
    std::optional<std::chrono::milliseconds> timezoneOffset;
    mutable std::string applicationLocale;
    mutable Uri logServiceEndpoint;
};

}  // namespace Vantor::CommonSdk
