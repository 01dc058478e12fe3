#include <signal.h>
#include <sys/wait.h>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/accounts/maker/CcpaHelper.h"
#include "game/accounts/maker/ComplianceHelper.h"
#include "game/ads/AdProvider.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/StateTest.h"
#include "sdk/auth/AuthService.h"
#include "sdk/moderation/ProfanityFilterService.h"
#include "services/Services.h"
#include "services/identity/IdentityServices.h"
#include "services/partners/AdNetwork.h"

namespace Corvex {
namespace {

using Engine::World;
using Services::IdentityServices;
using Services::ServiceTroubles;
using Vantor::AuthSdk::AuthService;
using Vantor::ProfanityFilterSdk::ProfanityFilterService;
using Vantor::ProfanityFilterSdk::ValidationResultType;

// The whole hub, and the maker's services in all their moods.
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

TEST_F(MakerServicesTests, TheGuestIsLoggedInWhateverTheServiceDoes) {
    const struct {
        const char* name;
        ServiceTroubles troubles;
    } cases[] = {
        {"silent", {.isSilent = true}},
        {"ill", {.status = 500}},
        {"refusing", {.status = 401}},
        {"saying nothing", {.status = 200}},
        {"garbled", {.isGarbled = true}},
    };
    services.logins.troubles = cases[0].troubles;
    DataFramework::GetInstance();
    Wait(1);
    for (auto& each : cases) {
        services.logins.troubles = each.troubles;
        Wait(60);
        EXPECT_FALSE(IsLoggedIn()) << each.name;
        services.logins.troubles = {};
        Wait(310);   // the longest pause
        EXPECT_TRUE(IsLoggedIn()) << each.name;
        AuthService::GetService().Logout();
    }
}

TEST_F(MakerServicesTests, WhatNeedsALoginWaitsForItAndOutlivesItsToken) {
    services.logins.tokenSeconds = 30;
    services.logins.troubles.status = 500;
    DataFramework::GetInstance();
    Wait(1);
    const auto early = ProfanityFilterService::GetService().CheckUserName("Stupid Bob");
    services.logins.troubles = {};
    Wait(30);
    ASSERT_TRUE(early.IsDone() && !early.GetException());
    EXPECT_EQ(early.GetValue().result, ValidationResultType::Invalid);
    Wait(100);
    const auto late = ProfanityFilterService::GetService().CheckUserName("Bob");
    Wait(5);
    ASSERT_TRUE(late.IsDone() && !late.GetException());
    EXPECT_EQ(late.GetValue().result, ValidationResultType::Valid);
}

TEST_F(MakerServicesTests, ARefusalMadeOfflineHoldsAfterAKillAndIsSentLater) {
    const pid_t killed = fork();
    if (killed == 0) {
        services.compliance.troubles.isSilent = true;
        DataFramework::GetInstance();
        Wait(2);
        ComplianceHelper::SetComplianceStatus(true);
        kill(getpid(), SIGKILL);
    }
    waitpid(killed, nullptr, 0);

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

TEST_F(MakerServicesTests, WhoMayNotBeShownAdsIsNot) {
    services.ccpa.showAds = false;
    DataFramework::GetInstance();
    Wait(5);
    EXPECT_FALSE(DataFramework::Get<CcpaHelper>()->ShouldShowPersonalizedAds());
}

TEST_F(MakerServicesTests, AdNetworksKnowWhetherThePlayerShares) {
    DataFramework::GetInstance()->Init();
    auto& network = dynamic_cast<Services::AdNetwork&>(*Ads::IAdNetwork::instance);
    Wait(10);
    ASSERT_TRUE(DataFramework::Get<Ads::AdMob::AdProvider>()->IsInitialized());
    EXPECT_EQ(network.privacy["AppLovin do_not_sell"], "true");   // he hasn't said
    for (const bool doNotSell : {false, true}) {
        ComplianceHelper::SetComplianceStatus(doNotSell);
        EXPECT_EQ(network.privacy["AppLovin do_not_sell"], doNotSell ? "true" : "false");
    }
}

}  // namespace
}  // namespace Corvex
