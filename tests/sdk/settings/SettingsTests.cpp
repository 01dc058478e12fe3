#include <gmock/gmock.h>

#include <fstream>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Resources.h"
#include "sdk/Folder.h"
#include "sdk/common/context/CommonContext.h"
#include "sdk/common/context/LibraryBuildInfo.h"
#include "sdk/common/logging/LoggerManager.h"
#include "sdk/common/settings/ServiceSettings.h"
#include "sdk/common/settings/VantorPrefs.h"
#include "sdk/executor/Frames.h"

using namespace std::chrono_literals;

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;
using testing::Pair;

class SettingsTests : public testing::Test {
protected:
    SettingsTests() { Engine::Files::SetDataFolder(folder.path); }

    void WritePrefs(const std::string& text) {
        std::filesystem::create_directories(folder.path / "vn-settings");
        std::ofstream(folder.path / "vn-settings/commonSdk.json") << text;
        Engine::Resources::SetFolders({folder.path});
    }
    const Folder folder;
};

TEST_F(SettingsTests, PreferencesOverrideSingleDefaults) {
    WritePrefs(R"({"httpServiceTimeout": 20000, "defaultLogLevel": "Warn", "unknown": 1, // a comment
                   "httpCacheMaxStorageBytes": {"UnsignedBytes": 5},
                   "logLevels": {"Production": {"Vantor.A": 1}, "All": {"Vantor.A": "Error", "Vantor.B": "Trace"}}})");
    const auto prefs = ReadPrefs<CommonSdkPrefs>("commonSdk");
    EXPECT_EQ(prefs.httpServiceTimeout, 20s);
    EXPECT_EQ(prefs.httpCacheMaxAge, 1h);
    EXPECT_EQ(prefs.httpCacheMaxStorageBytes.bytes, 5);
    EXPECT_EQ(prefs.httpCacheMaxStorageBytes.units, DecimalStorageUnits::MB);
    EXPECT_EQ(prefs.logServiceMinLogLevel, LogLevel::Info);
    prefs.SetLoggers(RuntimeEnvironment::Production);
    EXPECT_EQ(LoggerManager::GetDefaultLogLevel(), LogLevel::Warn);
    EXPECT_THAT(LoggerManager::GetCategories(),
                ElementsAre(Pair("Vantor.A", LogLevel::Debug), Pair("Vantor.B", LogLevel::Trace)));
    prefs.SetLoggers(RuntimeEnvironment::Qa1);
    EXPECT_EQ(LoggerManager::GetCategories().at("Vantor.A"), LogLevel::Error);
    EXPECT_EQ(ReadPrefs<CommonSdkPrefs>("other").httpServiceTimeout, 10s);
}

TEST_F(SettingsTests, PreferenceErrorsNameTheFileAndLine) {
    const struct {
        const char *text, *mistake;
    } cases[] = {
        {"{\n\"defaultLogLevel\": \"Loud\"}", "vn-settings/commonSdk.json:2: defaultLogLevel: 'Loud' is none of"},
        {"{\n\n\"httpCacheMaxSize\": \"many\"}", "vn-settings/commonSdk.json:3: httpCacheMaxSize: "},
        {"{\n\"httpCacheMaxSize\": 1,,\n}", "vn-settings/commonSdk.json:2: "},
    };
    for (auto& [text, mistake] : cases) {
        WritePrefs(text);
        try {
            ReadPrefs<CommonSdkPrefs>("commonSdk");
            ADD_FAILURE() << text;
        } catch (const Engine::JsonError& error) {
            EXPECT_THAT(error.what(), testing::StartsWith(mistake));
        }
    }
}

TEST_F(SettingsTests, InvalidPreferencesAreLoggedOnceAndDefaultsUsed) {
    WritePrefs("{");
    int count = 0;
    const int listener = Engine::Log::AddListener([&](auto&&...) { ++count; });
    for (int i = 0; i < 3; ++i) EXPECT_EQ(CommonSettings::Create("com.example.game")->prefs.httpServiceTimeout, 10s);
    Engine::Log::RemoveListener(listener);
    EXPECT_EQ(count, 1);
    EXPECT_EQ(LoggerManager::GetDefaultLogLevel(), LogLevel::None);
}

TEST_F(SettingsTests, GameSetsItsIdAndTheDeviceProvidesTheRest) {
    EXPECT_THROW(CommonSettings::Create(""), std::invalid_argument);
    const auto settings = CommonSettings::Create("com.example.game");
    EXPECT_EQ(settings->GetAnalyticsMarket(), AnalyticsMarket::Google);
    EXPECT_EQ(LoggerManager::GetDefaultLogLevel(), LogLevel::None);   // the game's own commonSdk.json turns logging off
    EXPECT_EQ(settings->applicationDataPath, folder.path / "com.vantor.mirex");
    EXPECT_EQ(settings->GetApplicationLocale(), "en-US");
    settings->SetApplicationLocale("de_AT");
    for (const char* unknown : {"", "xx-YY", "nonsense", "?"}) {
        EXPECT_THROW(settings->SetApplicationLocale(unknown), std::invalid_argument) << unknown;
    }
    EXPECT_EQ(settings->GetApplicationLocale(), "de-AT");
    settings->SetAnalyticsMarket(AnalyticsMarket::Apple);
    EXPECT_EQ(settings->deviceFamily, "Handheld");
    settings->SetAnalyticsMarket(AnalyticsMarket::Facebook);
    EXPECT_EQ(settings->deviceFamily, "facebook-cloud-vm");

    Engine::Preferences::SetText(CommonSettings::gameLocalePref, "fr-FR");
    EXPECT_EQ(CommonSettings().GetApplicationLocale(), "fr-FR");
    Engine::Preferences::SetText(CommonSettings::gameLocalePref, "nonsense");
    EXPECT_EQ(CommonSettings().GetApplicationLocale(), "en-US");
}

struct Service : ServiceSettings {
    using ServiceSettings::ServiceSettings;
};

TEST_F(SettingsTests, ServiceAddressDependsOnEnvironmentServiceAndGame) {
    const auto common = CommonSettings::Create("game");
    const struct {
        const char* service;
        RuntimeEnvironment environment;
        const char *urlEnvironment, *host;
    } cases[] = {
        {"auth", RuntimeEnvironment::Production, "", "auth-game-prd"},
        {"auth", RuntimeEnvironment::Development, "", "auth-game-stg"},
        {"auth", RuntimeEnvironment::Development, "qa", "auth-game-qa"},
        {"gem", RuntimeEnvironment::Production, "", "prd-gem-game"},
        {"crm", RuntimeEnvironment::Qa1, "", "stg-crm-game"},
        {"config", RuntimeEnvironment::Production, "", "prd-config-game"},
    };
    for (auto& [service, environment, urlEnvironment, host] : cases) {
        Service settings(service, "v1");
        common->runtimeEnvironment = environment;
        common->serviceUrlEnvironment = urlEnvironment;
        settings.commonSettings = common;
        EXPECT_EQ(settings.GetServiceEndpoint().GetText(), fmt::format("https://{}.services.localhost/v1", host));
    }
    common->runtimeEnvironment = RuntimeEnvironment::Staging;
    EXPECT_EQ(common->GetLogServiceEndpoint().GetText(), "https://logs-stg.services.localhost/logs/submit");
    common->runtimeEnvironment = RuntimeEnvironment::Production;
    EXPECT_EQ(common->GetLogServiceEndpoint().GetText(), "https://logs-stg.services.localhost/logs/submit");
    EXPECT_THROW(Service().GetServiceEndpoint(), std::invalid_argument);
    Service own;
    own.SetServiceEndpoint("https://example.com/v2");
    EXPECT_EQ(own.GetServiceEndpoint().GetText(), "https://example.com/v2");
}

TEST_F(SettingsTests, ContextContainsSettingsAndValuesOfLaterProviders) {
    const Frames frames;
    CommonSettings settings;
    settings.SetTimezoneOffset(-330min);
    settings.facebookId = "123";
    settings.SetAnalyticsMarket(AnalyticsMarket::Amazon);
    PlatformIdentifiersFactory identifiers(std::make_shared<GooglePlatformIdentifiersNative>(), frames.executor);
    CommonContext context(settings, identifiers, frames.executor);
    const auto get = [&](const char* key) -> Engine::Json {
        const auto values = context.GetContextFuture().GetValue();
        return values.contains(key) ? values.at(key) : Engine::Json();
    };
    EXPECT_EQ(get("timezone"), -19800);
    EXPECT_EQ(get("socialId"), "fb123");
    EXPECT_EQ(get("analyticsMarket"), "Amazon");
    EXPECT_EQ(get("store"), "amazon");
    EXPECT_EQ(get("deviceId"), *identifiers.GetDeviceId().GetId());

    int level = 0;
    context.SetFact(CommonContextKey::CurrentLevel, [&]() -> Engine::Json { return ++level; });
    EXPECT_EQ(get("currentLevel"), 1);
    EXPECT_EQ(get("currentLevel"), 2);
    context.SetFact("currentLevel", 5);
    EXPECT_EQ(get("currentLevel"), 5);
    context.SetFact(CommonContextKey::CurrentLevel, Engine::Json());
    EXPECT_EQ(get("currentLevel"), nullptr);

    LoggerManager::SetDefaultLogLevel(LogLevel::Error);
    const LogLines lines;
    context.AddProvider([] { return CommonContext::Values{{"playerId", "me"}}; });
    EXPECT_EQ(get("playerId"), "me");
    ASSERT_EQ(lines.size(), 2);   // required values that are still missing
    EXPECT_THAT(lines[0], testing::EndsWith("CommonContext:Validation error for key 'orbix': Missing required context key"));
}

TEST_F(SettingsTests, LibraryVersionsAreCachedForOneAppVersion) {
    const auto file = folder.path / ".library-versions.json";
    const auto getVersion = [&](const char* app) {
        return LibraryBuildInfo(app, folder.path).ForAssembly("Vantor.CommonSdk").version;
    };
    EXPECT_EQ(getVersion("1.0"), "1.71.0");
    std::string text = Engine::Files::Read(file).value();
    text.replace(text.find("1.71.0"), 6, "1.70.0");
    Engine::Files::Write(file, text);
    EXPECT_EQ(getVersion("1.0"), "1.70.0");
    EXPECT_EQ(getVersion("1.0.1"), "1.71.0");
    for (const char* damaged : {"{", R"({"AppVersion": "1.0.1"})", "[]"}) {
        Engine::Files::Write(file, damaged);
        EXPECT_EQ(getVersion("1.0.1"), "1.71.0");
        EXPECT_GT(std::filesystem::file_size(file), 50) << damaged;
    }
}

TEST_F(SettingsTests, AdvertisingIdIsMissingIfAdTrackingIsLimited) {
    const Frames frames;
    PlatformIdentifiersFactory factory(std::make_shared<GooglePlatformIdentifiersNative>(), frames.executor);
    int changes = 0;
    factory.identifiersChanged.Add([&] { ++changes; });
    const auto getType = [&] { return factory.GetPlatformIdentifiers().GetValue().advertisingId.GetType(); };
    EXPECT_EQ(getType(), AdvertisingIdType::GoogleAdvertisingId);
    Engine::Platform::LimitAdTracking(true);
    EXPECT_EQ(getType(), AdvertisingIdType::GoogleAdvertisingId);
    factory.Refresh();
    EXPECT_EQ(getType(), AdvertisingIdType::Unknown);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(DeviceId(DeviceIdType::AndroidId, ""), DeviceId());
    EXPECT_EQ(DeviceId(DeviceIdType::Unknown, "x"), DeviceId());
}

TEST(StorageValueTests, StorageValuesAreConvertedToTheirUnit) {
    DecimalStorageValue decimal{1'000'000, DecimalStorageUnits::MB};
    EXPECT_EQ(decimal.GetValue(), 1);
    decimal.SetValue(2.5);
    EXPECT_EQ(decimal.bytes, 2'500'000);
    BinaryStorageValue binary{1 << 20, BinaryStorageUnits::MiB};
    EXPECT_EQ(binary.GetValue(), 1);
    binary.units = BinaryStorageUnits::KiB;
    binary.SetValue(0.5);
    EXPECT_EQ(binary.bytes, 512);
    binary.SetValue(-1);
    EXPECT_EQ(binary.bytes, -1024ull);
}

}  // namespace
}  // namespace Vantor::CommonSdk
