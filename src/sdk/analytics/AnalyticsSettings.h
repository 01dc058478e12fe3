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
    bool eventLogging = false;        // in development: each event as it is sent
    bool validationLogging = true;    // and what the validator finds

    CommonSdk::DecimalStorageValue maxBytesPerMessageBox = {900'000, CommonSdk::DecimalStorageUnits::KB};
    CommonSdk::DecimalStorageValue maxStorage = {100'000'000, CommonSdk::DecimalStorageUnits::MB};
    int messageBoxCacheSize = 20;     // boxes in memory
    int messageBoxReloadLimit = 1;    // boxes read at once

    std::chrono::milliseconds sessionTimeout = std::chrono::minutes(2);       // so long may the player be away
    std::chrono::milliseconds idleSendTimeout = std::chrono::milliseconds(500);
    std::chrono::milliseconds maxTimeBetweenSend = std::chrono::seconds(5);
};

enum class AnalyticsCollectorMode { Production, Pink };   // pink: the collector sets apart what comes from tests

class AnalyticsSettings : public CommonSdk::ServiceSettings {
public:
    using IdTypes = std::vector<vn::analytics::event::IdType>;

    AnalyticsSettings() : ServiceSettings("analytics", "v1/messages") {}

    AnalyticsPrefs prefs = CommonSdk::ReadPrefs<AnalyticsPrefs>("analyticsSdk");
    AnalyticsCollectorMode collectorMode = AnalyticsCollectorMode::Production;
    std::optional<vn::analytics::event::AppBuild> appBuild;
    std::map<std::string, std::string> libraryVersions;   // besides those of the SDKs
    bool legacyAppInit = false;                           // the game doesn't tell when it has loaded

    // Which identifier stands for the device, the player and his advertisements: the first one that is known.
    using enum vn::analytics::event::IdType;
    IdTypes deviceIdPrecedence = {Orbix, AppleIdfv, AndroidId, ThirdPartyDeviceIdentifier};
    IdTypes userIdPrecedence = {PlayerId, VantorId, SignInWithAppleUserId, FacebookId, ThirdPartyUserIdentifier};
    IdTypes advertisingIdPrecedence = {AppleIdfa, GoogleAdvertisingId, AmazonAdvertisingId};

    // None as long as the common settings lack its name or its market.
    std::optional<vn::analytics::event::Game> GetGame() const;
};

// What events say about the player, and only the game knows.
struct AnalyticsCallbacks {
    using Texts = std::map<std::string, std::string>;
    using Identifiers = std::map<vn::analytics::event::IdType, std::string>;
    template <class T>
    using Getter = std::function<T()>;

    Getter<std::optional<vn::analytics::event::GameBalances>> gameBalances = [] { return std::nullopt; };
    Getter<std::optional<vn::analytics::event::PlayerState>> playerState = [] { return std::nullopt; };
    Getter<Texts> sessionStartCustomData = [] { return Texts(); };
    Getter<Texts> sessionEndCustomData = [] { return Texts(); };
    Getter<std::optional<std::string>> deviceToken = [] { return std::nullopt; };   // for messages to the device
    Getter<vn::analytics::event::ConnectionType> connectionType = [] { return vn::analytics::event::ConnectionType::Mobile; };
    Getter<vn::analytics::event::AppOpenMethod> openMethod = [] { return vn::analytics::event::AppOpenMethod::standard; };
    Getter<std::optional<std::string>> openInfo = [] { return std::nullopt; };
    Getter<Identifiers> identifiers;   // none: the game has none of its own
};

}  // namespace Vantor::AnalyticsSdk
