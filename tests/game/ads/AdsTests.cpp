#include "game/ads/AdProvider.h"

#include "engine/graphics/Canvas.h"
#include "game/Prices.h"
#include "game/accounts/maker/ComplianceHelper.h"
#include "game/ads/BannerAdIntegration.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/ads/PartnersTest.h"
#include "game/ads/buttons/RewardedAdButton.h"
#include "game/ads/consent/ATTHelper.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "services/partners/AdNetwork.h"

namespace Corvex {
namespace {

using Ads::AdMob::AdProvider;
using Zuzivaz::FreeGoldAdManager;

class AdsTest : public PartnersTest {
protected:
    static void StartWithAds() {
        Start();
        ASSERT_TRUE(StepUntil([] { return GetAds().IsInitialized() && GetAds().GetRewarded().IsLoaded(); }));
    }
    static AdProvider& GetAds() { return *DataFramework::Get<AdProvider>(); }

    // Watches the ad for `seconds`, and then taps twice to close it. If the ad has disappeared without closing properly,
    // taps the game's own button. Presses the phone's back button instead if `goesBack` is true.
    static void Watch(double seconds, bool goesBack = false) {
        const auto isSeen = [] { return IsShown("AdScreen"); };
        const auto close = [goesBack](const char* button) { goesBack ? Engine::Input::PressBack() : Tap(button); };
        if (!StepUntil(isSeen, 6)) return;
        Pass(seconds);
        close("AdScreen/Close");
        if (isSeen()) close("AdScreen/Close");
        Pass(3);
        if (IsShown("DataFramework/AdTimeOut/Overlay")) close("DataFramework/AdTimeOut/Overlay/Button");
        Pass(1);
    }
};

struct Case {
    const char* name;
    AdTroubles troubles;
    double watched;     // in seconds
    const char* told;
    bool goesBack = false;
};
const Case cases[] = {
    {"a whole video", {}, 16, "rewarded "},
    {"a whole video, and the player goes back", {}, 16, "rewarded ", true},
    {"left early", {}, 7, "nothing "},
    {"the reward comes after the close", {.rewardDelay = 1}, 15.5, "rewarded "},
    {"opens late", {.openSeconds = 5}, 7, "rewarded "},
    {"never opens", {.neverOpens = true}, 0, "rewarded "},
    {"fails to show", {.failsToShow = true}, 0, "error "},
    {"disappears without reporting it", {.vanishes = true}, 16, "rewarded "},
    {"disappears, and the player goes back", {.vanishes = true}, 16, "rewarded ", true},
};

TEST_F(AdsTest, EachVideoEndsOnceAndGrantsOnlyEarnedRewards) {
    StartWithAds();
    RewardedAdButton& button = Engine::SceneObject::Create("Offer").AddComponent<RewardedAdButton>();
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        ASSERT_TRUE(StepUntil([] { return GetAds().GetRewarded().IsLoaded(); }));
        AdTroubles::Get() = each.troubles;
        std::string told;
        int granted = 0;
        for (int tap = 0; tap < 2; ++tap) {
            button.StartAd(
                RewardedVideoType::FreeHeart, [&] { ++granted; },
                [&](bool isRewarded) { told += isRewarded ? "rewarded " : "nothing "; }, [&] { told += "error "; });
        }
        Watch(each.watched, each.goesBack);
        EXPECT_TRUE(StepUntil([&] { return !told.empty(); }, 10));
        AdTroubles::Get() = {};
        Pass(10);
        EXPECT_EQ(told, each.told);
        EXPECT_EQ(granted, each.told == std::string("rewarded "));
        EXPECT_FALSE(IsShown("DataFramework/AdTimeOut/Overlay"));
    }
}

// Some players close the whole game on the last picture of the video.
TEST_F(AdsTest, RewardIsGrantedBeforeTheVideoCloses) {
    StartWithAds();
    RewardedAdButton& button = Engine::SceneObject::Create("Offer").AddComponent<RewardedAdButton>();
    int granted = 0;
    button.StartAd(RewardedVideoType::FreeHeart, [&] { ++granted; });
    ASSERT_TRUE(StepUntil([] { return IsShown("AdScreen"); }, 6));
    EXPECT_EQ(granted, 0);
    Pass(16);
    EXPECT_TRUE(IsShown("AdScreen"));
    EXPECT_EQ(granted, 1);
}

TEST_F(AdsTest, AdLoadIsRetriedIfThereIsNoAnswer) {
    AdTroubles::Get().neverLoads = true;
    Start();
    ASSERT_TRUE(StepUntil([] { return GetAds().GetRewarded().IsLoading(); }));
    AdTroubles::Get() = {};
    EXPECT_TRUE(StepUntil([] { return GetAds().GetRewarded().IsLoaded(); }, 35));
}

TEST_F(AdsTest, AudienceNetworkIsStartedToo) {
    StartWithAds();
    EXPECT_NE(Ads::IAdNetwork::instance->DescribeLatestCalls().find("Audience Network: started"), std::string::npos);
}

TEST_F(AdsTest, WithdrawnConsentReplacesLoadedAds) {
    StartWithAds();
    ComplianceHelper::SetComplianceStatus(false);
    const std::function<void()> refusals[] = {
        [] { GetPlayer().GetSettings().SetShowPersonalizedAds(false); },
        [] { ComplianceHelper::SetComplianceStatus(true); },
    };
    for (const auto& refuse : refusals) {
        ASSERT_TRUE(StepUntil([] { return GetAds().GetRewarded().IsLoaded(); }));
        refuse();
        EXPECT_FALSE(GetAds().GetRewarded().IsLoaded());
    }
    EXPECT_TRUE(StepUntil([] { return GetAds().GetRewarded().IsLoaded(); }));
}

TEST_F(AdsTest, AdRevenueEventContainsThePlacementAndUnit) {
    for (const bool isLate : {false, true}) {   // if it is late, the next ad has already been loaded from another unit
        AdTroubles::Get() = {.emptyUnits = {"rewarded-1"}, .rewardDelay = isLate ? 10.0 : 0};
        StartWithAds();
        AdTroubles::Get().emptyUnits.clear();
        const AnalyticsDataDispatching::AnalyticsSpy spy(*DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>());
        GetAds().GetRewarded().ShowAd("FreeHeart", [](auto) {});
        Watch(16);
        ASSERT_TRUE(StepUntil([&] { return !spy.Get("AdPaid").empty(); }, 20));
        const std::string told = ToText(*spy.Get("AdPaid").back());
        for (const char* entry : {"ad.placement=FreeHeart", "ad.unitId=rewarded-2", "ad.flowIndex=1"}) {
            EXPECT_NE(told.find(entry), told.npos) << entry << " in " << told;
        }
    }
}

TEST_F(AdsTest, AdUnitsAreTriedUntilOneHasAnAd) {
    AdTroubles::Get().emptyUnits = {"rewarded-1"};
    StartWithAds();
    AdTroubles::Get().emptyUnits = {"rewarded-1", "rewarded-2"};
    GetAds().GetRewarded().DestroyLoadedAds();
    GetAds().GetRewarded().LoadAd();
    Pass(60);
    EXPECT_FALSE(GetAds().GetRewarded().IsLoaded());
    AdTroubles::Get() = {};
    EXPECT_TRUE(StepUntil([] { return GetAds().GetRewarded().IsLoaded(); }, 61));
}

TEST_F(AdsTest, TestAdUnitIsNotReplacedByOtherUnits) {
    StartWithAds();
    AdTroubles::Get().emptyUnits = {"test"};
    Ads::AdMob::AdLoader::currentTestAdGroup = TestAdGroup{.type = AdType::RewardedVideo, .adUnitId = "test"};
    GetAds().GetRewarded().DestroyLoadedAds();
    GetAds().GetRewarded().LoadAd();
    Pass(30);
    EXPECT_FALSE(GetAds().GetRewarded().IsLoaded());
    Ads::AdMob::AdLoader::currentTestAdGroup.reset();
    GetAds().GetRewarded().LoadAd();
    EXPECT_TRUE(StepUntil([] { return GetAds().GetRewarded().IsLoaded(); }));
}

TEST_F(AdsTest, PayersSeeNoBannersOrInterstitials) {
    StartWithAds();
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    ASSERT_TRUE(StepUntil([] { return GetAds().GetBanner().IsLoaded() && GetAds().GetInterstitial().IsLoaded(); }));
    std::string told;
    GetAds().GetBanner().ShowAd("Game", [&](Ads::BannerResult result) { told += Engine::ToName(result) + ' '; });
    GetAds().GetBanner().Show();
    Pass(0.1);
    EXPECT_TRUE(IsShown("AdBanner"));
    GetPlayer().GetSettings().SetIsPayer(true);
    Pass(0.1);
    EXPECT_FALSE(IsShown("AdBanner"));
    EXPECT_EQ(told, "Available Shown Destroyed ");
    GetAds().GetInterstitial().ShowAd("LevelWon", [&](auto result) { told = Engine::ToName(result); });
    EXPECT_EQ(told, "NotAllowed");
    EXPECT_TRUE(GetAds().GetRewarded().IsLoaded());
}

TEST_F(AdsTest, BeginnersSeeNoInterstitials) {
    StartWithAds();
    std::string told;
    const auto show = [&] { GetAds().GetInterstitial().ShowAd("LevelWon", [&](auto result) { told = Engine::ToName(result); }); };
    GetPlayer().GetProgress().SetMaxEngagedLevel(14);
    Pass(10);
    show();
    EXPECT_EQ(told, "NotLoaded");
    GetPlayer().GetProgress().SetMaxEngagedLevel(15);
    ASSERT_TRUE(StepUntil([] { return GetAds().GetInterstitial().IsLoaded(); }, 10));
    show();
    EXPECT_TRUE(StepUntil([] { return IsShown("AdScreen"); }, 6));
}

// The player needs three minutes for each level, and restarts the game after every second one.
TEST_F(AdsTest, InterstitialsAreSeveralLevelsApart) {
    std::string seen;
    for (int level = 0; level < 24; ++level) {
        if (level % 2 == 0) StartWithAds();
        GetPlayer().GetProgress().SetMaxEngagedLevel(30);
        for (int minute = 0; minute < 3; ++minute) {
            Engine::Clock::Advance(57);
            Pass(3);
        }
        bool isOver = false;
        GetAds().GetInterstitial().ShowAd("LevelWon", [&](auto) { isOver = true; });
        seen += isOver ? '.' : 'A';
        Watch(isOver ? 0 : 7);
        EXPECT_TRUE(isOver);
        EXPECT_TRUE(GetAds().GetRewarded().IsLoaded());
    }
    EXPECT_EQ(seen, "A..A..A..A..A.......A..A");
}

// The interstitial is ready before the video starts, so it could open right after the video.
TEST_F(AdsTest, NoInterstitialFollowsARewardedVideo) {
    StartWithAds();
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    ASSERT_TRUE(StepUntil([] { return GetAds().GetInterstitial().IsLoaded(); }, 10));
    GetAds().GetRewarded().ShowAd("FreeGift", [](auto) {});
    Watch(16);
    std::string told;
    GetAds().GetInterstitial().ShowAd("LevelWon", [&](auto result) { told = Engine::ToName(result); });
    Pass(1);
    EXPECT_EQ(told, "FailedToShow");
    EXPECT_FALSE(IsShown("AdScreen"));
}

TEST_F(AdsTest, FreeGoldIsGrantedAtOnceAndThenPauses) {
    StartWithAds();
    const auto manager = DataFramework::Get<FreeGoldAdManager>();
    const auto gold = [] { return GetPlayer().GetConsumables().GetGold(); };
    ASSERT_TRUE(StepUntil([&] { return manager->IsOffered(); }));
    const int before = gold(), firstGift = GetGoldIn("videoGold1"), nextGift = GetGoldIn("videoGold2");
    // Even if the configuration changes now, the player must get the amount that the button has shown.
    for (Bundle& bundle : GetConfiguration().bundles) bundle.Set(GoodType::Gold, 1);
    manager->PlayVideos();
    Watch(16);
    EXPECT_EQ(gold(), before + firstGift);
    manager->StartNextAd();
    Watch(16);
    EXPECT_EQ(gold(), before + firstGift + nextGift);
    manager->StartNextAd();
    Watch(7);   // the player leaves the video early
    EXPECT_EQ(gold(), before + firstGift + nextGift);
    Pass(5);
    EXPECT_FALSE(manager->IsOffered());
    Engine::Clock::Advance(3600);
    EXPECT_TRUE(StepUntil([&] { return manager->IsOffered(); }));
}

TEST_F(AdsTest, RewardForAllowingTrackingIsGrantedOnce) {
    StartWithAds();
    IdfaSetting& idfa = GetPlayer().GetSettings().GetIdfa();
    idfa.SetRewardBundleId("trackingThanks");
    const int before = GetPlayer().GetConsumables().GetGold();
    ATTHelper::GrantTrackingGiftIfDue();
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), before);
    idfa.SetTrackingStatus(3);   // 3 means "authorized"
    ATTHelper::GrantTrackingGiftIfDue();
    ATTHelper::GrantTrackingGiftIfDue();
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), before + GetGoldIn("trackingThanks"));
}

TEST_F(AdsTest, TrackingPromptAndStatusFollowConfigurationAndPhone) {
    struct Prompt : ITrackingPrompt {
        TrackingStatus GetStatus() const override { return status; }
        void Ask(std::function<void(TrackingStatus)>) override { ++askedCount; }
        TrackingStatus status = TrackingStatus::NotDetermined;
        int askedCount = 0;
    };
    StartWithAds();
    const auto prompt = std::make_shared<Prompt>();
    ITrackingPrompt::instance = prompt;
    const auto loader = DataFramework::Get<GameConfigLoader>();
    loader->serverConfigurationsLoaded();
    EXPECT_EQ(prompt->askedCount, 0);
    DataFramework::Get<GameConfigBehaviour>()->GetUI().idfaShowInstantly = true;
    for (int i = 0; i < 2; ++i) loader->serverConfigurationsLoaded();
    EXPECT_EQ(prompt->askedCount, 1);

    prompt->status = Prompt::TrackingStatus::Denied;
    Engine::World::Get().SetFocus(false);
    Engine::World::Get().SetFocus(true);
    EXPECT_EQ(GetPlayer().GetSettings().GetIdfa().GetTrackingStatus(), static_cast<int>(prompt->status));
    ITrackingPrompt::instance.reset();
}

}  // namespace
}  // namespace Corvex
