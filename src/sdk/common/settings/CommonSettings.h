#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "sdk/common/AnalyticsMarket.h"
#include "sdk/common/http/Uri.h"
#include "sdk/common/settings/CommonSdkPrefs.h"

namespace Vantor::CommonSdk {

// What all SDKs share: who the game is, where their files lie, and how patient they are. The game makes one, changes what it
// knows better, and hands it to EngineCommonService::Init.
//
// Making one sets the log's default level back to that of the preferences.
class CommonSettings {
public:
    static constexpr const char* gameLocalePref = "gameLocalePreference";

    CommonSettings();
    static std::shared_ptr<CommonSettings> Create(const std::string& mirexGameId);   // throws if the id is empty

    std::string mirexGameId;
    std::string analyticsGameName;
    std::string applicationVersion;
    std::string facebookId;                             // the player's, if the game knows it
    RuntimeEnvironment runtimeEnvironment = RuntimeEnvironment::Production;
    std::string serviceUrlEnvironment;                  // in place of the environment's word in addresses

    std::filesystem::path applicationDataPath, applicationCachePath;
    std::string deviceModel, deviceFamily, osVersion;
    std::string defaultLocale = "en-US";
    int framesPerThreadCheck = 1;

    CommonSdkPrefs prefs;                               // a copy: how requests, their cache and the log service behave
    bool logServiceEnabled = false;

    const std::optional<AnalyticsMarket>& GetAnalyticsMarket() const { return analyticsMarket; }
    void SetAnalyticsMarket(std::optional<AnalyticsMarket> market);

    // Unless it is set: that of the device, which may travel.
    std::chrono::milliseconds GetTimezoneOffset() const;
    void SetTimezoneOffset(std::chrono::milliseconds offset) { timezoneOffset = offset; }

    // Unless it is set: what the preference store says, else that of the device.
    const std::string& GetApplicationLocale() const;
    void SetApplicationLocale(std::string_view culture);   // an unknown one throws, and changes nothing

    // Unless it is set: that of the environment when it is first asked for.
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
