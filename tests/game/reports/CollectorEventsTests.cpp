#include "game/analytics/records/AnalyticsAdData.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/records/AppRecords.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/analytics/records/LiveOpsRecords.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/reports/AnalyticsDataDispatcherVN.h"
#include "game/reports/ReportsTest.h"
#include "game/reports/Snapshots.h"
#include "game/reports/VantorAnalyticsHelper.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using Engine::Json;
using Hub = AnalyticsDataDispatcher;
using vn::analytics::event::GameTaskTimeline;
using vn::analytics::event::TaskType;

class CollectorEventsTests : public ReportsTest {
protected:
    template <class Record, class T>
    static std::function<void(Hub&)> Fire(void (Hub::*fire)(SharedRecord<Record>, AnalyticsFireMode), T record) {
        return [=](Hub& analytics) { (analytics.*fire)(record, AnalyticsFireMode::Instant); };
    }
    static std::function<void(Hub&)> Fire(void (Hub::*fire)(AnalyticsFireMode)) {
        return [=](Hub& analytics) { (analytics.*fire)(AnalyticsFireMode::Instant); };
    }
    static bool Contains(const Json& whole, const Json& part) {
        if (!part.is_object() || !whole.is_object()) return whole == part;
        for (auto& [key, value] : part.items()) {
            if (!whole.contains(key) || !Contains(whole[key], value)) return false;
        }
        return true;
    }
};

// Each case has an event, the type that the analytics server has for such events, and some expected fields. If the type is
// empty, the event is only reported as `GameCustom`.
TEST_F(CollectorEventsTests, MostEventsAreSentAsGameCustomAndAsASpecificType) {
    const AnalyticsLevelData round = AnalyticsLevelData().SetAbsoluteNumber(20).SetRoundDuration(59);
    const AnalyticsAdData video = AnalyticsAdData().SetType("RewardedVideo"), banner = AnalyticsAdData().SetType("Banner");
    const auto costing = [](Decimal price) { return AnalyticsIAPData().SetItemPrice(price).SetCurrency("USD"); };
    const auto login = [](const char* where) { return AnalyticsLoginData().SetThirdPartyLoginType(where); };
    AnalyticsCorvexEventProgressionData streak;
    streak.SetTaskType(TaskType::Other).SetTimeline(GameTaskTimeline::Update).SetImpressionId("i").SetEventId("tower");
    streak.GetDataDict()["eventProgression.streakEvent.Win"] = true;
    const struct {
        std::function<void(Hub&)> fire;
        const char* type;
        const char* fields = "{}";
    } cases[] = {
        {Fire(&Hub::FireInitialLoadStarted), "AppInit", R"({"timeline": "LoadStart"})"},
        {Fire(&Hub::FireInitialLoadCompleted, AnalyticsInitialLoadData()), "AppInit", R"({"timeline": "LoadEnd"})"},
        {Fire(&Hub::FireDogPlaced, AnalyticsDogData().SetLevelDistance(3)), "GameProgress",
         R"({"taskType": "Quest", "timeline": "Start", "customData": {"LevelDistance": "3"}})"},
        {Fire(&Hub::FireLevelStarted, round), "RoundStart", R"({"customData": {"AbsoluteLevelNumber": "20", "matchesLeft": "0"}})"},
        {Fire(&Hub::FireLevelWon, round), "RoundEnd", R"({"resultType": "Win", "roundDurationMs": 59000})"},
        {Fire(&Hub::FireLastLevelWon, round), "RoundEnd", R"({"resultType": "Win"})"},
        {Fire(&Hub::FireLevelLost, round), "RoundEnd", R"({"resultType": "Lose"})"},
        {Fire(&Hub::FireLevelCancelled, round), "RoundEnd",
         R"({"resultType": "Close", "customData": {"level.absoluteNumber": "20"}})"},
        {Fire(&Hub::FireSceneLoadingStarted, AnalyticsSceneLoadingData().SetSceneName("MenuScene")), "GameProgress",
         R"({"timeline": "Start", "customData": {"sub_category": "main_menu"}})"},
        {Fire(&Hub::FireSceneLoadingCompleted, AnalyticsSceneLoadingData().SetSceneName("Lisbon")), "GameProgress",
         R"({"timeline": "End", "customData": {"sub_category": "Lisbon", "total_time": "0"}})"},
        {Fire(&Hub::FirePurchaseCurrencySucceeded, costing({99, 2})), "Transaction",
         R"({"extendedPriceThousandth": 990, "isoCurrencyCode": "USD", "environment": "Production"})"},
        {Fire(&Hub::FirePurchaseCurrencySucceeded, costing({2'500'000, 0})), "Transaction", R"({"extendedPriceThousandth": null})"},
        {Fire(&Hub::FirePurchaseCurrencySucceeded, costing({12345, 4}).SetIsTestPurchase(true)), "Transaction",
         R"({"extendedPriceThousandth": 1234, "environment": "Development"})"},
        {Fire(&Hub::FireTournamentStartedSeen, AnalyticsTournamentData().SetLeague("Gold")), "PvpJoinGroup",
         R"({"pvpUserId": "linked", "groupId": "Gold"})"},
        {Fire(&Hub::FireTournamentEndedSeen, AnalyticsTournamentData()), "PvpFinalResult", R"({"score": 0, "position": -1})"},
        {Fire(&Hub::FireHeartSent, AnalyticsGiftingData().SetFriendFBId("7")), "Inbox",
         R"({"sendOrReceive": "Send", "receiverId": {"type": "FacebookId", "value": "7"}})"},
        {Fire(&Hub::FireHeartSent, AnalyticsGiftingData()), ""},
        {Fire(&Hub::FireHeartReceived, AnalyticsGiftingData()), "Inbox", R"({"source": "Server", "messageSubject": "Heart"})"},
        {Fire(&Hub::FireGiftReceived, AnalyticsGiftingData().SetType("Support")), "Inbox", R"({"messageSubject": "Support"})"},
        {Fire(&Hub::FirePopupViewed, AnalyticsNavigationData().SetScreenName("a").SetPopupName("b").SetIsAutoPu(false)), "AppPopup",
         R"({"popupId": "b", "customAction": "View", "customData": {"navigation.isAutoPu": "False"}})"},
        {Fire(&Hub::FirePopupViewed, AnalyticsNavigationData().SetScreenName("a").SetPopupName("b")), ""},
        {Fire(&Hub::FireThirdPartyLoginFailed, login("Facebook")), "SocialConnect",
         R"({"changeType": "FailedToConnect", "networkId": {"value": "Unknown"}, "customData": {"CognitoId": "linked"}})"},
        {Fire(&Hub::FireThirdPartyLoginFailed, login("Apple")), ""},
        {Fire(&Hub::FireThirdPartyLoginCancelled, login("Facebook")), "SocialConnect", R"({"changeType": "Disconnect"})"},
        {Fire(&Hub::FireFacebookIdSet), "SocialConnect", R"({"changeType": "Connect"})"},
        {Fire(&Hub::FireLog, AnalyticsLogData().SetType("Warning").SetCode("HttpError")), "AppError",
         R"({"errorId": "HttpError", "customData": {"errorType": "Warning", "isMainThread": ""}})"},
        {Fire(&Hub::FireLog, AnalyticsLogData().SetType("Log")), ""},
        {Fire(&Hub::FireUITouched, AnalyticsUserInputData().SetComponentPath("a/b").SetTouchPos("1,2")), "GameInteraction",
         R"({"featureId": "a/b", "description": "UITouched", "customData": {"position": "1,2"}})"},
        {Fire(&Hub::FireUITouched, AnalyticsUserInputData().SetComponentPath("a/b")), ""},
        {Fire(&Hub::FireTileTouched, AnalyticsUserInputData().SetTileType("Teddy").SetTilePosition("0,0,0")), "GameInteraction",
         R"({"featureId": "Teddy", "description": "TileTouched"})"},
        {Fire(&Hub::FireTileTouched, AnalyticsUserInputData()), ""},
        {Fire(&Hub::FireFTUEStarted, AnalyticsFTUEData().SetName("StartGameFTUE").SetStep(2)), "GameTutorial",
         R"({"stepId": "StartGameFTUE", "stepNum": 2})"},
        {Fire(&Hub::FireFTUEClosed, AnalyticsFTUEData()), "GameTutorial", R"({"wasSkipped": false, "stepNum": -1})"},
        {Fire(&Hub::FireFTUEStepped, AnalyticsFTUEData()), "GameTutorial"},
        {Fire(&Hub::FireAppRated, AnalyticsRateMeData().SetStars(5)), "GameRate", R"({"rating": 5, "triggerReason": null})"},
        {Fire(&Hub::FireItemReceived, AnalyticsItemReceivedData()), "ItemAction",
         R"({"reasonForBonus": null, "customData": {"reason": "AvatarPurchase", "totalCreditValue": "0"}})"},
        {Fire(&Hub::FireTileSetClaimed, AnalyticsTileSetData().SetId(3)), "GameProgress",
         R"({"taskType": "Collection", "taskId": "TileSet", "timeline": "End"})"},
        {Fire(&Hub::FireTileSetClaimed, AnalyticsTileSetData()), ""},
        {Fire(&Hub::FireChallengeStarted, AnalyticsChallengeData().SetType("WinLevels")), "GameProgress",
         R"({"taskId": "WinLevels", "timeline": "Start", "customData": {"Goal": "0"}})"},
        {Fire(&Hub::FireChallengeProgress, AnalyticsChallengeData().SetType("WinLevels").SetProgress(2)), "GameProgress",
         R"({"timeline": "Update", "customData": {"Progress": "2"}})"},
        {Fire(&Hub::FireChallengeClaimed, AnalyticsChallengeData().SetType("WinLevels")), "GameProgress", R"({"timeline": "End"})"},
        {Fire(&Hub::FireChallengeClaimed, AnalyticsChallengeData()), ""},
        {Fire(&Hub::FireAdLoading, banner), "AppAd", R"({"timeline": "LoadStart", "customData": {"event": "AdLoading"}})"},
        {Fire(&Hub::FireAdLoaded, banner), "AppAd", R"({"timeline": "LoadEnd", "placement": "Interstitial"})"},
        {Fire(&Hub::FireAdFailedToLoad, banner), "AppAd", R"({"timeline": "LoadEnd", "customData": {"event": "AdFailedToLoad"}})"},
        {Fire(&Hub::FireAdShowAttempt, video), "AppAd", R"({"timeline": "Shown", "placement": "Other"})"},
        {Fire(&Hub::FireAdButtonReady, video), "AppAd", R"({"timeline": "LoadEnd", "customData": {"event": "AdButtonReady"}})"},
        {Fire(&Hub::FireAdButtonClicked, video), "AppAd", R"({"timeline": "Clicked", "customPlacement": null})"},
        {Fire(&Hub::FireAdPaid, video), ""},
        {Fire(&Hub::FireExperimentRunning, AnalyticsExperimentData().SetExperimentName("a").SetExperimentGroup("b")), "AbTestGroup",
         R"({"experimentTreatments": {"a": "b"}})"},
        {Fire(&Hub::FireCorvexEventProgression, streak), "GameProgress",
         R"({"taskType": "Other", "taskId": "i", "timeline": "Update",
             "customData": {"eventId": "tower", "placement": "", "streakEvent.Win": "True"}})"},
        {Fire(&Hub::FireStormBoostActivated, AnalyticsStormBoostData().SetActivated(false)), "GameProgress",
         R"({"timeline": "Update", "customData": {"activated": "False"}})"},
        {Fire(&Hub::FireStormBoostActivated, AnalyticsStormBoostData()), ""},
    };
    Start(DrawRow("aabb"));
    GetConfiguration().myLinkedCognitoId = "linked";
    GetConfiguration().filteredMobileAnalyticEvents.clear();
    for (auto& each : cases) {
        told.clear();
        each.fire(analytics);
        const std::string type = each.type;
        ASSERT_EQ(told.size(), type.empty() ? 1u : 2u) << type;
        EXPECT_EQ(told.front().name, "GameCustom");
        if (type.empty()) continue;
        EXPECT_EQ(told.back().name, type);
        EXPECT_TRUE(Contains(told.back().fields, Json::parse(each.fields))) << each.fields << told.back().fields.dump(2);
    }
}

TEST_F(CollectorEventsTests, ThreeEventsAreOnlySentAsASpecificType) {
    const struct {
        std::function<void(Hub&)> fire;
        const char *type, *fields;
    } cases[] = {
        {Fire(&Hub::FireMenuSceneLoading, AnalyticsMenuLoadingData(0, true)), "GameProgress", R"({"timeline": "Start"})"},
        {Fire(&Hub::FireMenuSceneLoading, AnalyticsMenuLoadingData(5, false)), "GameProgress", R"({"timeline": "Update"})"},
        {Fire(&Hub::FireMenuSceneLoading, AnalyticsMenuLoadingData(6, true)), "GameProgress", R"({"timeline": "End"})"},
        {Fire(&Hub::FireCMPConsented, AnalyticsCMPData()), "AppPopup", R"({"popupId": "CMP"})"},
        {Fire(&Hub::FireCasualTilesetSelected, AnalyticsCasualTilesetSelectionData().SetTilesetSelected("Fruity")), "AppPopup",
         R"({"popupId": "CasualTilesetSelection", "customData": {"tilesetSelection.tilesetSelected": "Fruity"}})"},
    };
    for (auto& each : cases) {
        told.clear();
        each.fire(analytics);
        ASSERT_EQ(told.size(), 1u) << each.fields;
        EXPECT_EQ(told.front().name, each.type);
        EXPECT_TRUE(Contains(told.front().fields, Json::parse(each.fields))) << each.fields << told.front().fields.dump(2);
    }
}

TEST_F(CollectorEventsTests, EventCanBeReportedUnderAnyName) {
    static AnalyticsDataDispatcherVN collector(analytics);   // static, because it also receives the events at the end of the test
    told.clear();
    const auto data = std::make_shared<AnalyticsCMPData>();
    collector.OnUnspecificEvent("Something", {"CMPConsented", data, PlayerSnapshots()});
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(GetName(told.front()), "Something");
}

TEST(LocalTimestamp, LocalTimestampUsesTheDevicesTimeZone) {
    setenv("TZ", "Asia/Kathmandu", 1);
    Engine::Clock::Stop(Engine::UtcTime(std::chrono::milliseconds(250)));
    EXPECT_EQ(GetLocalTimestamp(), "1970-01-01 05:30:00.25");
}

TEST(VantorAnalyticsHelper, ApplicationIdAndPowerUpNamesAreKnown) {
    using enum Zuzivaz::SpecialType;
    EXPECT_EQ(VantorAnalyticsHelper::GetApplicationCd(), "3119");
    Engine::Log::SetPrinting(false);
    const std::pair<const char*, Zuzivaz::SpecialType> cases[] = {
        {"Bomb", Bomb}, {"HighlightBoost", HighlightBoost}, {"bomb", None}, {"", None}};
    for (const auto& [name, type] : cases) EXPECT_EQ(VantorAnalyticsHelper::GetSpecialTypeFromString(name), type) << name;
    Engine::Log::SetPrinting(true);
}

}  // namespace
}  // namespace Corvex::AnalyticsDataDispatching
