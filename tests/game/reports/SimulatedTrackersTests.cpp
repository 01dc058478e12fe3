#include "engine/core/Clock.h"
#include "engine/graphics/Screen.h"
#include "game/Play.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/reports/AnalyticsDataDispatcherFA.h"
#include "game/reports/WithTrackers.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "services/Services.h"
#include "services/backend/BackendState.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using Services::SimulatedTracker;
using Names = WithTrackers::Names;

class TrackersTests : public WithTrackers, public Zuzivaz::LevelTest {
protected:
    explicit TrackersTests(Services::TrackerTroubles troubles = {}) : WithTrackers(troubles) { Step(1); }

    // Returns the names of the events that Adjust has received. Adjust identifies events by tokens.
    Names TakeAdjustEvents() {
        Names names;
        for (auto& token : TakeNames(*adjust)) {
            for (auto& [name, known] : CredentialsObject::GetData().adjustDefault.eventTokens) {
                if (known == token) names.push_back(name);
            }
        }
        return names;
    }

    AnalyticsDataDispatcher& analytics = *DataFramework::Get<AnalyticsDataDispatcher>();
};

TEST_F(TrackersTests, EachServiceReceivesItsOwnEventNames) {
    const auto level = [](int number) { return AnalyticsLevelData().SetAbsoluteNumber(number).SetScore(70); };
    const auto ad = [] { return AnalyticsAdData().SetType("Interstitial"); };
    const auto purchase = [] {
        AnalyticsIAPData record;
        record.SetItemReceivedData(std::make_shared<AnalyticsItemReceivedData>());
        return record.SetItemPrice(Decimal{499, 2}).SetCurrency("USD").SetProductId("gold");
    };
    const int furthest = GetPlayer().GetProgress().GetCurrentLevelIndex();
    const struct {
        std::function<void()> fire;
        Names firebase, facebook, adjust;
    } cases[] = {
        {[&] { analytics.FireLevelStarted(level(3)); }, {"level_started"}, {"LevelStarted"}, {"LevelStarted"}},
        {[&] { analytics.FireLevelWon(level(20)); }, {"af_level_achieved"}, {}, {"LevelAchieved"}},
        {[&] { analytics.FireLevelWon(level(furthest)); },
         {"af_level_achieved"}, {"ProgressNextLevel", "fb_mobile_level_achieved"}, {"LevelAchieved"}},
        {[&] { analytics.FireLevelWon(level(18)); },
         {"af_level_achieved", "ReachedLevel_18"}, {"fb_mobile_tutorial_completion"}, {"LevelAchieved", "ReachedLevel_18"}},
        {[&] { analytics.FireLevelLost(level(3)); }, {}, {}, {"HeartUsed"}},
        {[&] { analytics.FireLevelLost(level(3).SetPlayedTileSetEventId(7)); }, {}, {}, {}},
        {[&] { analytics.FirePurchaseCurrencySucceeded(purchase()); },
         {"af_purchase", "FirstPurchase"}, {"Purchase"}, {"FirstPurchase", "Purchase"}},
        {[&] { analytics.FirePurchaseCurrencySucceeded(purchase().SetIsTestPurchase(true)); }, {}, {}, {}},
        {[&] { analytics.FireAdShowAttempt(ad()); }, {"af_ad_viewed", "ad_event"}, {}, {"InterstitialAdViewed"}},
        {[&] { analytics.FireAdPaid(ad().SetValue(1'500'000)); }, {"ad_revenue"}, {}, {}},
        {[&] { analytics.FireAppRated(AnalyticsRateMeData().SetStars(5)); }, {"af_rate"}, {}, {"RateMe_5"}},
        {[&] { analytics.FireAppRated(AnalyticsRateMeData().SetStars(4)); }, {"af_rate"}, {}, {}},
        {[&] { analytics.FireHeartAsked(AnalyticsGiftingData()); }, {}, {"AskedHeart"}, {}},
    };
    for (const auto& each : cases) {
        for (SimulatedTracker* tracker : GetAll()) tracker->calls.clear();
        each.fire();
        EXPECT_EQ(TakeNames(*firebase), each.firebase);
        EXPECT_EQ(TakeNames(*facebook), each.facebook);
        EXPECT_EQ(TakeAdjustEvents(), each.adjust);
    }
}

TEST_F(TrackersTests, GoodsOfAPurchaseAreReportedOnce) {
    const auto goods = std::make_shared<AnalyticsItemReceivedData>();
    goods->Set("goldCredit", 100);
    AnalyticsIAPData purchase;
    purchase.SetIsPromo(true).SetItemReceivedData(goods);
    EXPECT_EQ(purchase.GetDataDict().Find("itemReceived.goldCredit")->ToText(), "100");
    firebase->calls.clear();
    analytics.FirePurchaseCurrencySucceeded(std::move(purchase));
    analytics.FireItemReceived(goods);
    ASSERT_EQ(firebase->calls.size(), 1);
    const SimulatedTracker::Call earned = {"earn_virtual_currency", {{"virtual_currency_name", "gold"}, {"value", "100"}}};
    EXPECT_EQ(firebase->calls[0], earned);
    analytics.FireItemReceived(goods);
    EXPECT_EQ(firebase->calls.size(), 2);
}

TEST_F(TrackersTests, FirebaseRemoteConfigIsRead) {
    const Engine::Json& tuned = analytics.GetFirebaseRemoteConfigJson();
    EXPECT_EQ(tuned["event_lighthouse"], "true");
    EXPECT_EQ(tuned["prediction_predict"], 0.5);
    EXPECT_TRUE(tuned["prediction_churn"].is_null());
    EXPECT_TRUE(GetPlayer().GetSettings().GetPredictions()["prediction_returns"].GetValue());
    EXPECT_FALSE(analytics.deviceToken.empty());
    EXPECT_EQ(analytics.fullToken, "lantern-harbor:" + analytics.deviceToken);
}

TEST(Predictions, PredictionsReachTheBackend) {
    Engine::Clock::Stop();
    Services::Install();
    DataFramework::GetInstance()->Init();
    const auto getSettings = []() -> UserSettings& { return GetPlayer().GetSettings(); };
    Play::Until([&] { return GetPlayer().IsInitialized() && getSettings().GetPredictions().Has("prediction_returns"); });
    Play::For(2);
    Services::BackendStore store;
    EXPECT_TRUE(std::ranges::any_of(store.state.accounts,
                                    [](const auto& each) { return each.second.predictions.contains("prediction_returns"); }));
}

TEST(FirebasePercentiles, PercentilesAreReadFromTheirKeys) {
    using Percentiles = AnalyticsDataDispatcherFA::Percentiles;
    const auto get = [](const Names& keys) {
        return AnalyticsDataDispatcherFA::GetFirebasePercentiles(keys, [](const std::string& key) { return !key.ends_with("_9"); });
    };
    EXPECT_EQ(get({"predict_churn_0_30", "predict_churn_10_50", "predict_spend_0_9", "event_a"}),
              (Percentiles{{"churn", 0.5}, {"spend", {}}}));
    Engine::Log::SetPrinting(false);
    for (const char* damaged : {"predict_", "predict_a_b_0_1", "predict_churn_0_x"}) {
        EXPECT_EQ(get({"predict_churn_0_30", damaged}), Percentiles());
    }
    Engine::Log::SetPrinting(true);
}

TEST(DeviceDiagonalSize, DiagonalIsMeasuredInInches) {
    Engine::Screen::SetSize({900, 1200});
    Engine::Screen::SetDpi(300);
    EXPECT_EQ(AnalyticsDataDispatcherFA::GetDeviceDiagonalSizeInInches(), 5);
}

// Services that start late must receive the earlier events, too.
class LateTrackersTests : public TrackersTests {
protected:
    LateTrackersTests() : TrackersTests({.delay = 60}) {}
};

TEST_F(LateTrackersTests, LateServicesReceiveEarlierEvents) {
    Start(DrawRow("aabb"));
    PlayToWin();
    EXPECT_EQ(TakeNames(*firebase), Names());
    Step(61);
    Step(1);
    const Names heard = TakeNames(*firebase);
    for (const char* name : {"EnableCollection", "level_started", "af_level_achieved"}) {
        EXPECT_EQ(std::ranges::count(heard, name), 1) << name;
    }
}

TEST(LateFirebase, FirebaseLearnsWhichAdBroughtThePlayer) {
    const WithTrackers trackers;
    trackers.firebase->simulatedTroubles.delay = 15;   // Adjust, which knows the ad, doesn't wait that long
    Engine::Clock::Stop();
    DataFramework::GetInstance()->Init();
    const auto& calls = trackers.firebase->calls;
    Play::Until([&] { return std::ranges::count(calls, "adjust_attribution", &SimulatedTracker::Call::name) == 1; });
}

// The analytics services throw, refuse, or never answer. The player must still be able to play.
class TroubledTrackersTests : public TrackersTests, public testing::WithParamInterface<std::string> {
protected:
    TroubledTrackersTests()
        : TrackersTests({.isSilent = GetParam() == "silent",
                         .isRefused = GetParam() == "refused",
                         .isBroken = GetParam() == "broken"}) {}
};

TEST_P(TroubledTrackersTests, FailingServicesDoNotStopTheGame) {
    Start(DrawRow("aabb"));
    PlayToWin();
    EXPECT_TRUE(IsOver());
    errors.clear();   // the failures of the services are logged
}

INSTANTIATE_TEST_SUITE_P(All, TroubledTrackersTests, testing::Values("silent", "refused", "broken"));

}  // namespace
}  // namespace Corvex::AnalyticsDataDispatching
