#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "sdk/analytics/events/App.h"
#include "sdk/common/settings/ServiceSettings.h"
#include "sdk/common/settings/VantorPrefs.h"

namespace Vantor::AnalyticsSdk {

struct AnalyticsPrefs {
    bool eventLogging = false;        // logs all events, but only in development
    bool validationLogging = true;    // logs what EventValidator finds, but only in development

    CommonSdk::DecimalStorageValue maxBytesPerMessageBox = {900'000, CommonSdk::DecimalStorageUnits::KB};
    CommonSdk::DecimalStorageValue maxStorage = {100'000'000, CommonSdk::DecimalStorageUnits::MB};
    int messageBoxCacheSize = 20;     // maximum number of boxes in memory
    int messageBoxReloadLimit = 1;    // number of boxes that are read from disk at a time

    std::chrono::milliseconds sessionTimeout = std::chrono::minutes(2);       // a session ends if the player is away for longer
    std::chrono::milliseconds idleSendTimeout = std::chrono::milliseconds(500);
    std::chrono::milliseconds maxTimeBetweenSend = std::chrono::seconds(5);
};

enum class AnalyticsCollectorMode { Production, Pink };   // Pink marks test events

class AnalyticsSettings : public CommonSdk::ServiceSettings {
public:
    using IdTypes = std::vector<vn::analytics::event::IdType>;

    AnalyticsSettings() : ServiceSettings("analytics", "v1/messages") {}

    AnalyticsPrefs prefs = CommonSdk::ReadPrefs<AnalyticsPrefs>("analyticsSdk");
    AnalyticsCollectorMode collectorMode = AnalyticsCollectorMode::Production;
    std::optional<vn::analytics::event::AppBuild> appBuild;
    std::map<std::string, std::string> libraryVersions;   // versions to report in addition to those of the SDKs
    bool legacyAppInit = false;                           // set this if the game doesn't call AppInitialized()

    // The ids of the device, the player and advertising that events contain. Each list is searched from the beginning
    // for a type whose id is known.
    using enum vn::analytics::event::IdType;
    IdTypes deviceIdPrecedence = {Orbix, AppleIdfv, AndroidId, ThirdPartyDeviceIdentifier};
    IdTypes userIdPrecedence = {PlayerId, VantorId, SignInWithAppleUserId, FacebookId, ThirdPartyUserIdentifier};
    IdTypes advertisingIdPrecedence = {AppleIdfa, GoogleAdvertisingId, AmazonAdvertisingId};

    // Returns an empty optional if the common settings have no game name or no market.
    std::optional<vn::analytics::event::Game> GetGame() const;
};

// Functions with which the game provides data for events.
struct AnalyticsCallbacks {
    using Texts = std::map<std::string, std::string>;
    using Identifiers = std::map<vn::analytics::event::IdType, std::string>;
    template <class T>
    using Getter = std::function<T()>;

    Getter<std::optional<vn::analytics::event::GameBalances>> gameBalances = [] { return std::nullopt; };
    Getter<std::optional<vn::analytics::event::PlayerState>> playerState = [] { return std::nullopt; };
    Getter<Texts> sessionStartCustomData = [] { return Texts(); };
    Getter<Texts> sessionEndCustomData = [] { return Texts(); };
    Getter<std::optional<std::string>> deviceToken = [] { return std::nullopt; };   // for push notifications
    Getter<vn::analytics::event::ConnectionType> connectionType = [] { return vn::analytics::event::ConnectionType::Mobile; };
    Getter<vn::analytics::event::AppOpenMethod> openMethod = [] { return vn::analytics::event::AppOpenMethod::standard; };
    Getter<std::optional<std::string>> openInfo = [] { return std::nullopt; };
    Getter<Identifiers> identifiers;   // can be left empty if the game has no ids of its own
};

}  // namespace Vantor::AnalyticsSdk
