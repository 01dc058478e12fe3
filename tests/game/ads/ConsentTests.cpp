#include "game/ads/consent/CmpUtils.h"

#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "game/FullDisk.h"
#include "game/ads/AdProvider.h"
#include "game/ads/PartnersTest.h"
#include "services/partners/AdNetwork.h"

namespace Corvex {
namespace {

class ConsentTest : public PartnersTest {
protected:
    ConsentTest() { Engine::Preferences::DeleteAll(); }

    static bool HaveAdsStarted() { return DataFramework::Get<Ads::AdMob::AdProvider>()->IsInitialized(); }
    static std::string GetConsentTold() {
        return dynamic_cast<Services::AdNetwork&>(*Ads::IAdNetwork::instance).privacy["AppLovin has_user_consent"];
    }
};

TEST_F(ConsentTest, RefusedConsentHoldsEvenIfThePlatformFails) {
    ConsentTroubles::Get().country = "DE";
    Start();
    ASSERT_TRUE(StepUntil([] { return IsShown("ConsentScreen/Question"); }));
    Pass(30);   // the player may take their time
    EXPECT_FALSE(HaveAdsStarted());
    Tap("ConsentScreen/Question/Deny");
    ASSERT_TRUE(StepUntil(HaveAdsStarted));
    EXPECT_EQ(GetConsentTold(), "false");

    const ConsentTroubles later[] = {
        {.country = "DE"},
        {.country = "DE", .isUnreachable = true},
        {.country = "DE", .isSilent = true},
        {.country = "US", .isUnreachable = true},
    };
    for (const ConsentTroubles& troubles : later) {
        ConsentTroubles::Get() = troubles;
        Start();
        ASSERT_TRUE(StepUntil(HaveAdsStarted, 15));
        EXPECT_EQ(GetConsentTold(), "false") << troubles.country << troubles.isUnreachable << troubles.isSilent;
    }
    // In countries without a consent law, ads are personalized even if the player has refused in another country.
    ConsentTroubles::Get() = {.country = "US"};
    Start();
    ASSERT_TRUE(StepUntil(HaveAdsStarted));
    EXPECT_EQ(GetConsentTold(), "true");
    EXPECT_FALSE(CmpUtils::GetCmpConsent());
}

TEST_F(ConsentTest, ConsentIsRequestedOnceThePlayerIsInEurope) {
    ConsentTroubles::Get().country = "US";
    Start();
    ASSERT_TRUE(StepUntil(HaveAdsStarted));
    ConsentTroubles::Get().country = "DE";
    Start();
    EXPECT_TRUE(StepUntil([] { return IsShown("ConsentScreen/Question"); }));
}

TEST_F(ConsentTest, GameStartsWithoutTheConsentPlatform) {
    const ConsentTroubles troubles[] = {
        {.isUnreachable = true}, {.isSilent = true}, {.cannotClearSession = true}, {.hasUnknownRegion = true}};
    for (const ConsentTroubles& each : troubles) {
        ConsentTroubles::Get() = each;
        Start();
        EXPECT_TRUE(StepUntil(HaveAdsStarted, 15));
        EXPECT_EQ(GetConsentTold(), "true");
    }
}

TEST_F(ConsentTest, ChildrenGetNoPersonalizedAds) {
    const auto folder = Engine::Files::GetDataFolder() / "com.vantor.mirex" / "Vantor.ComplianceSdk";
    std::filesystem::create_directories(folder);
    Engine::Files::Write(folder / "compliance.json", R"({"AgeClass": "Child"})");
    Start();
    ASSERT_TRUE(StepUntil(HaveAdsStarted));
    EXPECT_EQ(GetConsentTold(), "false");
    auto& extras = dynamic_cast<Services::AdNetwork&>(*Ads::IAdNetwork::instance).extrasOfLatestRequest;
    ASSERT_TRUE(StepUntil([&] { return !extras.empty(); }));
    EXPECT_EQ(extras["npa"], "1");
}

TEST_F(ConsentTest, ConsentAnswerCountsOnAFullDisk) {
    ConsentTroubles::Get().country = "DE";
    const FullDisk full;
    Start();
    ASSERT_TRUE(StepUntil([] { return IsShown("ConsentScreen/Question"); }));
    Tap("ConsentScreen/Question/Deny");
    ASSERT_TRUE(StepUntil(HaveAdsStarted));
    EXPECT_EQ(GetConsentTold(), "false");
}

TEST_F(ConsentTest, RefusingOneServiceCountsAsARefusal) {
    ConsentTroubles::Get().country = "FR";
    Start();
    ASSERT_TRUE(StepUntil([] { return IsShown("ConsentScreen/Question"); }));
    Engine::Input::PressBack();
    Pass(0.2);
    Tap("ConsentScreen/Question/Choose");
    Pass(0.5);
    Tap("ConsentScreen/Services/Save");
    ASSERT_TRUE(StepUntil(HaveAdsStarted));
    EXPECT_FALSE(CmpUtils::GetCmpConsent());
    EXPECT_TRUE(CmpUtils::GetCmpConsentConfirmed());
}

}  // namespace
}  // namespace Corvex
