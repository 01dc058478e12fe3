#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/accounts/maker/CcpaHelper.h"
#include "game/accounts/maker/ComplianceHelper.h"
#include "game/ads/AdProvider.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/StateTest.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "sdk/adnetwork/AppleAdNetworkService.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/analytics/Collected.h"
#include "sdk/auth/AuthReporter.h"
#include "sdk/auth/AuthService.h"
#include "sdk/common/injection/CommonInjector.h"
#include "sdk/compliance/ComplianceService.h"
#include "sdk/moderation/ProfanityFilterService.h"
#include "services/Services.h"
#include "services/identity/IdentityServices.h"
#include "services/partners/AdNetwork.h"

namespace Corvex {
namespace {

using Engine::World;
using Services::IdentityServices;
using Services::Troubles;
using Vantor::AnalyticsSdk::AnalyticsService;
using Vantor::AnalyticsSdk::ReadEvent;
using Vantor::AnalyticsSdk::SentEvent;
using Vantor::AuthSdk::AuthService;
using Vantor::ProfanityFilterSdk::ProfanityFilterService;
using Vantor::ProfanityFilterSdk::ValidationResult;
using Vantor::ProfanityFilterSdk::ValidationResultType;

// Tests the whole hub together with Vantor's services, which can be made to fail in many ways.
class MakerServicesTests : public StateTest {
protected:
    MakerServicesTests() {
        Services::Install();
        Engine::Clock::Stop();
    }

    static void Wait(double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1) World::Get().Step(0.1);
    }
    static bool IsLoggedIn() {
        const auto player = AuthService::GetService().GetPlayerInfo();
        return player && player->isAuthenticated;
    }

    IdentityServices& services = IdentityServices::Get();
};

TEST_F(MakerServicesTests, GuestIsLoggedInOnceTheServiceWorksAgain) {
    const struct {
        const char* name;
        Troubles troubles;
    } cases[] = {
        {"no answer", {.isSilent = true}},
        {"server error", {.status = 500}},
        {"unauthorized", {.status = 401}},
        {"empty answer", {.status = 200}},
        {"garbled answer", {.isGarbled = true}},
    };
    services.logins.simulatedTroubles = cases[0].troubles;
    DataFramework::GetInstance();
    Wait(1);
    for (auto& each : cases) {
        services.logins.simulatedTroubles = each.troubles;
        Wait(60);
        EXPECT_FALSE(IsLoggedIn()) << each.name;
        services.logins.simulatedTroubles = {};
        Wait(310);   // the longest delay before a retry
        EXPECT_TRUE(IsLoggedIn()) << each.name;
        AuthService::GetService().Logout();
    }
}

TEST_F(MakerServicesTests, NamesAreCheckedAsSoonAsTheNetworkReturns) {
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    DataFramework::GetInstance();
    Wait(1200);   // by then, the game waits for five minutes between two attempts
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    Wait(NetworkReachabilityChecker::SecondsBetweenChecks + 2);
    const auto name = ProfanityFilterService::GetService().CheckUserName("Bob");
    Wait(5);
    EXPECT_TRUE(name.IsDone() && !name.GetException());
}

TEST_F(MakerServicesTests, RequestsWaitForALoginAndSurviveExpiredTokens) {
    services.logins.tokenSeconds = 30;
    services.logins.simulatedTroubles.status = 500;
    DataFramework::GetInstance();
    Wait(1);
    const auto early = ProfanityFilterService::GetService().CheckUserName("Stupid Bob");
    services.logins.simulatedTroubles = {};
    Wait(30);
    ASSERT_TRUE(early.IsDone() && !early.GetException());
    EXPECT_EQ(early.GetValue().result, ValidationResultType::Invalid);
    Wait(100);
    const auto late = ProfanityFilterService::GetService().CheckUserName("Bob");
    Wait(5);
    ASSERT_TRUE(late.IsDone() && !late.GetException());
    EXPECT_EQ(late.GetValue().result, ValidationResultType::Valid);
}

// Tokens are refreshed three minutes before they expire.
TEST_F(MakerServicesTests, RefusedTokenRefreshDoesNotEndTheLogin) {
    services.logins.tokenSeconds = 400;
    DataFramework::GetInstance();
    Wait(210);
    services.logins.simulatedTroubles.status = 401;
    Wait(20);
    services.logins.simulatedTroubles = {};
    Wait(250);
    const auto name = ProfanityFilterService::GetService().CheckUserName("Bob");
    Wait(5);
    EXPECT_TRUE(name.IsDone() && !name.GetException());
}

// An ad blocker can make a single host unreachable.
TEST_F(MakerServicesTests, UnreachableHostDoesNotBlockOtherServices) {
    Engine::WebRequest::Serve("https://blocked/", [](auto&, auto&) { return Engine::WebAnswer{.isCut = true}; });
    DataFramework::GetInstance();
    Wait(5);
    const auto http = *Vantor::CommonSdk::EngineCommonService::GetServices()->httpService;
    for (int i = 0; i < 5; ++i) http->Request({.uri = "https://blocked/"});
    Wait(1);
    const auto blocked = http->Request({.uri = "https://blocked/"});
    EXPECT_TRUE(blocked.GetException()) << "the host must be left alone for a while";
    const auto name = ProfanityFilterService::GetService().CheckUserName("Bob");
    Wait(1);
    EXPECT_TRUE(name.IsDone() && !name.GetException());
}

TEST_F(MakerServicesTests, EachRequestOfALongSessionIsAnsweredOnce) {
    services.logins.tokenSeconds = 40;
    DataFramework::GetInstance();
    Wait(1);
    int asked = 0, answered = 0;
    const std::function<void()> troubles[] = {
        [] {},
        [] { Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable); },
        [this] { services.logins.simulatedTroubles.status = 401; },
        [this] { services.logins.simulatedTroubles.isGarbled = true; },
        [this] { services.moderation.simulatedTroubles.status = 503; },
        [this] { services.moderation.simulatedTroubles.isSilent = true; },
    };
    for (const auto& trouble : troubles) {
        trouble();
        for (int i = 0; i < 20; ++i) {
            ++asked;
            ProfanityFilterService::GetService()
                .CheckUserName("Bob")
                .Then([&](const ValidationResult&) { ++answered; })
                .Catch([&](const std::exception_ptr&) { ++answered; });
            Wait(3);
        }
        services.logins.simulatedTroubles = services.moderation.simulatedTroubles = {};
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Wait(60);
    }
    Wait(310);   // the longest delay before a retry
    EXPECT_TRUE(IsLoggedIn());
    EXPECT_EQ(answered, asked);
}

TEST_F(MakerServicesTests, OfflineOptOutSurvivesAKillAndIsSentLater) {
    EXPECT_TRUE(RunUntilKilled([&] {
        services.compliance.simulatedTroubles.isSilent = true;
        DataFramework::GetInstance();
        Wait(2);
        ComplianceHelper::SetComplianceStatus(true);
        raise(SIGKILL);
    }));

    Engine::Json& known = services.compliance.options[Engine::Platform::GetDeviceId()];
    known = {{"DataSharing", true}};
    DataFramework::GetInstance();
    World::Get().Step(0.1);
    EXPECT_FALSE(ComplianceHelper::IsDataSharingEnabled());
    Wait(30);
    EXPECT_FALSE(ComplianceHelper::IsDataSharingEnabled());
    EXPECT_EQ(known, Engine::Json({{"DataSharing", false}}));
    ComplianceHelper::SetComplianceStatus(false);
    EXPECT_TRUE(ComplianceHelper::IsDataSharingEnabled());
}

TEST_F(MakerServicesTests, PersonalizedAdsAreOffIfTheCcpaServiceForbidsThem) {
    services.ccpa.showAds = false;
    DataFramework::GetInstance();
    Wait(5);
    EXPECT_FALSE(DataFramework::Get<CcpaHelper>()->ShouldShowPersonalizedAds());
}

TEST_F(MakerServicesTests, AdNetworksLearnTheDataSharingChoice) {
    DataFramework::GetInstance()->Init();
    auto& network = dynamic_cast<Services::AdNetwork&>(*Ads::IAdNetwork::instance);
    Wait(10);
    ASSERT_TRUE(DataFramework::Get<Ads::AdMob::AdProvider>()->IsInitialized());
    EXPECT_EQ(network.privacy["AppLovin do_not_sell"], "true");   // the default, until the player decides
    for (const bool doNotSell : {false, true}) {
        ComplianceHelper::SetComplianceStatus(doNotSell);
        EXPECT_EQ(network.privacy["AppLovin do_not_sell"], doNotSell ? "true" : "false");
    }
}

// Returns the seconds from the first frame until the title shows the play button, or -1.
double MeasureStart() {
    World::Reset();
    World::Get().LoadScene("LoadingScene");
    for (double seconds = 0; seconds < 40; seconds += 0.02) {
        World::Get().Step(0.02);
        const auto player = DataFramework::Find<UserDataBehaviour>();
        if (player && player->IsInitialized()) {
            player->GetSettings().SetLastAcknowledgedToS(1);
            player->GetSettings().SetLastAcknowledgedPrivacy(1);
            player->GetSettings().SetLastAcknowledgedSummary(1);
        }
        const auto play = World::Get().Find("Menu/Title/Play");
        if (play && play->IsActive()) return seconds;
    }
    return -1;
}

TEST_F(MakerServicesTests, GameStartDoesNotWaitForServices) {
    MeasureStart();   // a new player's first start takes longer
    const double usual = MeasureStart();
    EXPECT_GT(usual, 0);
    const Troubles cases[] = {{.isSilent = true}, {.delay = 4}, {.status = 500}};
    for (const Troubles& troubles : cases) {
        for (auto* service : std::initializer_list<Services::IdentityService*>{&services.logins, &services.compliance,
                                                                               &services.ccpa, &services.moderation}) {
            service->simulatedTroubles = troubles;
        }
        EXPECT_NEAR(MeasureStart(), usual, 0.1) << troubles.isSilent << ' ' << troubles.delay;
    }
}

// Records the analytics events about logins and privacy as text, as the server would decode them.
class ReportedChoicesTests : public MakerServicesTests {
protected:
    ReportedChoicesTests() {
        DataFramework::GetInstance();
        World::Get().Step(0.1);
        token = AnalyticsService::GetService().onEventSent.Add([this](const SentEvent& event) {
            constexpr std::string_view names[] = {"PlayerAuthentication", "GameLogin", "Compliance", "AgeGateResult",
                                                  "AppleSkAdNetwork", "AppleAdTrackingTransparency"};
            if (std::ranges::find(names, event.recordName) == std::end(names)) return;
            told += event.recordName;
            const Engine::Json fields = ReadEvent(event.schemaId, event.bytes).fields;
            bool isOfAll = true;   // true up to `appBuild`, the last of the fields that all events have
            for (auto& [name, value] : fields.items()) {
                if (!isOfAll && !value.is_null()) told += ' ' + (value.is_string() ? value.get<std::string>() : value.dump());
                if (name == "appBuild") isOfAll = false;
            }
            told += "; ";
        });
        Wait(5);
    }
    ~ReportedChoicesTests() override { AnalyticsService::GetService().onEventSent.Remove(token); }

    std::string Take() { return std::exchange(told, {}); }

private:
    std::string told;
    Engine::Event<const SentEvent&>::Token token;
};

TEST_F(ReportedChoicesTests, LoginAndLinkResultsAreReported) {
    using namespace Vantor::AuthSdk;
    const std::string player = AuthService::GetService().GetPlayerInfo()->playerId;
    EXPECT_EQ(Take(), fmt::format("PlayerAuthentication {0} Guest Login Success; GameLogin {0}; ", player));
    using vn::analytics::event::Identifier, vn::analytics::event::IdType;
    const auto ids = AnalyticsService::GetService().GetIdentifiers().GetIdentifiers().value();
    EXPECT_TRUE(std::ranges::find(ids, Identifier{IdType::PlayerId, player}) != ids.end());

    AuthReporter reporter;
    const struct {
        std::function<void()> report;
        std::string told;
    } cases[] = {
        {[&] { reporter.SendLink("ada", AccountType::Facebook, LinkResultStatus::Success, false); }, "Facebook Link Success"},
        {[&] { reporter.SendLink("ada", AccountType::Apple, LinkResultStatus::InvalidCredentials, false); }, "Apple Link Fail"},
        {[&] { reporter.SendLink("ada", AccountType::GoogleSignIn, LinkResultStatus::AccountLinkedToAnotherPlayer, true); },
         "GoogleSignIn ForceLink FailAccountLinkedToOtherPlayer"},
        {[&] { reporter.SendUnlink("ada", AccountType::Guest, UnlinkResultStatus::LastAccount); }, "Guest Unlink Fail"},
    };
    for (auto& [report, told] : cases) {
        report();
        EXPECT_EQ(Take(), "PlayerAuthentication ada " + told + "; ");
    }
}

TEST_F(ReportedChoicesTests, PrivacyChoicesAndAgesAreReportedAtOnce) {
    Take();
    services.compliance.simulatedTroubles.isSilent = true;
    ComplianceHelper::SetComplianceStatus(true);
    EXPECT_EQ(Take(), R"(Compliance [{"option":"DataSharing","choice":"OptOut"}]; )");

    using namespace Vantor::ComplianceSdk;   // simulates an age gate, because no country has one yet
    ComplianceState state;
    for (const AgeClass age : {AgeClass::Teen, AgeClass::Child}) {
        state.previousAgeClass = std::exchange(state.ageClass, age);
        ComplianceService::GetService().onAgeGateSelected(state);
    }
    EXPECT_EQ(Take(), "AgeGateResult Teen; AgeGateResult Child Teen; ");
}

TEST_F(ReportedChoicesTests, TrackingIsReportedEvenIfTheDeviceDoesntSupportIt) {
    using namespace Vantor::AppleAdNetworkSdk;
    AppleAdNetworkService::Init(std::make_shared<AppleAdNetworkSettings>("game"));
    AppleAdNetworkService& service = AppleAdNetworkService::GetService();
    EXPECT_EQ(service.GetTrackingStatus(), TrackingStatus::Unsupported);
    EXPECT_EQ(service.ShowTrackingConsentDialog().GetValue(), TrackingStatus::Unsupported);
    EXPECT_FALSE(service.IsTrackingAuthorized().GetValue());

    Take();
    AppleAdNetworkAnalytics::RegisterAttribution();
    AppleAdNetworkAnalytics::UpdateConversionScore(3, "cvservice");
    AppleAdNetworkAnalytics::UpdateConversionScore(4, "luck");
    AppleAdNetworkAnalytics::ShowConsentDialog(TrackingStatus::Unsupported, "id");
    AppleAdNetworkAnalytics::ShowConsentDialog(TrackingStatus::Denied, "id");
    EXPECT_EQ(Take(), "AppleSkAdNetwork RegisterAppForAdNetworkAttribution; AppleSkAdNetwork UpdateConversionScore 3 CvService; "
                      "AppleSkAdNetwork UpdateConversionScore 4; AppleAdTrackingTransparency Denied id; ");
}

}  // namespace
}  // namespace Corvex
