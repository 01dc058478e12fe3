#include "game/reports/AnalyticsServices.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/popups/framework/PopupManager.h"
#include "game/reports/AnalyticsDataDispatcherVN.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "sdk/analytics/Collected.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using Vantor::AnalyticsSdk::AnalyticsService;
using Vantor::AnalyticsSdk::CollectedEvent;
using Vantor::AnalyticsSdk::ReadEvent;
using Vantor::AnalyticsSdk::SentEvent;
using Zuzivaz::LevelTest;

// What the maker's collector is told, as it reads it.
class AnalyticsServicesTests : public LevelTest {
protected:
    AnalyticsServicesTests() {
        DataFramework::Get<AnalyticsServices>()->AppInitialized();
        token = AnalyticsService::GetService().onEventSent.Add([this](const SentEvent& event) {
            told.push_back(ReadEvent(event.schemaId, event.bytes));
        });
    }
    ~AnalyticsServicesTests() override { AnalyticsService::GetService().onEventSent.Remove(token); }

    // "LevelWon" for an event under its own name, "RoundEnd" for one of the collector's kinds.
    static std::string GetName(const CollectedEvent& event) {
        return event.name == "GameCustom" ? event.fields["eventName"].get<std::string>() : event.name;
    }
    std::vector<std::string> TakeNames() {
        std::vector<std::string> names;
        for (auto& event : std::exchange(told, {})) names.push_back(GetName(event));
        return names;
    }

    AnalyticsDataDispatcher& analytics = *DataFramework::Get<AnalyticsDataDispatcher>();
    std::vector<CollectedEvent> told;

private:
    Engine::Event<const SentEvent&>::Token token;
};

TEST_F(AnalyticsServicesTests, ARoundIsToldFromItsStartToItsEnd) {
    DataFramework::Get<UserDataBehaviour>()->GetConsumables().SetGold(120);
    told.clear();
    Start(DrawRow("aabb"));
    PlayToWin();
    std::map<std::string, Engine::Json> events;
    for (auto& event : told) events[GetName(event)] = event.fields;
    ASSERT_TRUE(events.contains("RoundStart") && events.contains("RoundEnd") && events.contains("LevelWon"));
    const auto& end = events["RoundEnd"];
    EXPECT_EQ(end["roundUUID"], events["RoundStart"]["roundUUID"]);
    EXPECT_EQ(end["resultType"], "Win");
    EXPECT_EQ(end["score"], GetModel().GetGameScore());
    EXPECT_EQ(end["customData"]["level.roundUUID"], end["roundUUID"]);
    const auto& won = events["LevelWon"]["customData"];
    EXPECT_EQ(won["level.absoluteNumber"], std::to_string(level->absoluteLevelNumber));
    EXPECT_EQ(won["player.inventory.gold"], "120");
    EXPECT_FALSE(won.contains("player.inventory.failedToFill"));
    EXPECT_FALSE(won.contains("player.progress.failedToFill"));
    EXPECT_FALSE(won.contains("player.other.failedToFill"));
    EXPECT_EQ(std::stoi(won["eventId"].get<std::string>()), std::stoi(events["LevelStarted"]["customData"]["eventId"].get<std::string>()) + 1);
}

TEST_F(AnalyticsServicesTests, EachRoundEndsUnderTheIdOfItsStart) {
    const auto startTimed = [this] {
        Zuzivaz::LevelData data = DrawRow("aabb");
        data.timeToClear = 3;
        Start(data);
        Tap({0, 0, 0});   // the clock waits for the first tap
    };
    const auto waitForPopup = [this](const std::string& name) {
        StepUntil([&] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == name; });
        Step(1);
    };
    told.clear();
    startTimed();
    DataFramework::Get<UserDataBehaviour>()->GetConsumables().SetGold(100);
    waitForPopup("PopupContinue");
    TapPopup("Panel/Yes");
    WaitForPlayer();
    PlayToWin();
    LeaveWonLevel();
    startTimed();
    waitForPopup("PopupContinue");
    TapPopup("Panel/No");
    waitForPopup("PopupFail");
    startTimed();
    controller->QuitLevel();

    std::vector<std::string> names, rounds;
    std::int64_t lastId = -1;
    for (auto& event : told) {
        if (event.name == "GameCustom") {   // numbered one by one
            const std::int64_t id = std::stoll(event.fields["customData"]["eventId"].get<std::string>());
            EXPECT_TRUE(lastId == -1 || id == lastId + 1) << GetName(event);
            lastId = id;
        }
        const std::string name = GetName(event);
        if (name.starts_with("Level") || name.starts_with("Round")) names.push_back(name);
        if (name.starts_with("Round")) rounds.push_back(event.fields["roundUUID"]);
    }
    EXPECT_EQ(names, (std::vector<std::string>{"LevelStarted", "RoundStart", "LevelWon", "RoundEnd", "LevelStarted", "RoundStart", "LevelLost",
                                               "RoundEnd", "LevelStarted", "RoundStart", "LevelCancelled", "RoundEnd"}));
    ASSERT_EQ(rounds.size(), 6);
    for (int i = 0; i < 6; i += 2) EXPECT_EQ(rounds[i], rounds[i + 1]);
    EXPECT_NE(rounds[0], rounds[2]);
    EXPECT_NE(rounds[2], rounds[4]);
}

TEST_F(AnalyticsServicesTests, ManyEventsAreToldInTheCollectorsOwnWordsToo) {
    const auto fire = [this](auto event, auto record) { return [this, event, record] { (analytics.*event)(record, AnalyticsFireMode::Instant); }; };
    using Hub = AnalyticsDataDispatcher;
    const struct {
        std::function<void()> fire;
        std::vector<std::string> told;
    } cases[] = {
        {fire(&Hub::FireDogPlaced, AnalyticsDogData()), {"DogPlaced", "GameProgress"}},
        {fire(&Hub::FireMenuSceneLoading, AnalyticsMenuLoadingData(0, false)), {"GameProgress"}},
        {fire(&Hub::FireSceneLoadingStarted, AnalyticsSceneLoadingData()), {"SceneLoadingStarted", "GameProgress"}},
        {fire(&Hub::FireTileSetClaimed, AnalyticsTileSetData().SetId(3)), {"TileSetClaimed", "GameProgress"}},
        {fire(&Hub::FireTileSetClaimed, AnalyticsTileSetData()), {"TileSetClaimed"}},
        {fire(&Hub::FireChallengeStarted, AnalyticsChallengeData().SetType("WinLevels")), {"ChallengeStarted", "GameProgress"}},
        {fire(&Hub::FireChallengeClaimed, AnalyticsChallengeData()), {"ChallengeClaimed"}},
        {fire(&Hub::FireStormBoostActivated, AnalyticsStormBoostData().SetActivated(false)), {"StormBoostActivated", "GameProgress"}},
        {fire(&Hub::FirePopupViewed, AnalyticsNavigationData().SetScreenName("a").SetPopupName("b").SetIsAutoPu(false)), {"PopupViewed", "AppPopup"}},
        {fire(&Hub::FirePopupViewed, AnalyticsNavigationData().SetScreenName("a").SetPopupName("b")), {"PopupViewed"}},
        {fire(&Hub::FireCMPConsented, AnalyticsCMPData()), {"AppPopup"}},
        {fire(&Hub::FireHeartSent, AnalyticsGiftingData().SetFriendFBId("1")), {"HeartSent", "Inbox"}},
        {fire(&Hub::FireHeartSent, AnalyticsGiftingData()), {"HeartSent"}},
        {fire(&Hub::FireHeartReceived, AnalyticsGiftingData()), {"HeartReceived", "Inbox"}},
        {fire(&Hub::FireGiftReceived, AnalyticsGiftingData()), {"GiftReceived", "Inbox"}},
        {fire(&Hub::FireTournamentStartedSeen, AnalyticsTournamentData()), {"TournamentStartedSeen", "PvpJoinGroup"}},
        {fire(&Hub::FireTournamentEndedSeen, AnalyticsTournamentData()), {"TournamentEndedSeen", "PvpFinalResult"}},
        {fire(&Hub::FireFTUEStepped, AnalyticsFTUEData()), {"FTUEStepped", "GameTutorial"}},
        {fire(&Hub::FireInitialLoadCompleted, AnalyticsInitialLoadData()), {"InitialLoadCompleted", "AppInit"}},
        {fire(&Hub::FireUITouched, AnalyticsUserInputData().SetComponentPath("a").SetTouchPos("1,2")), {"UITouched", "GameInteraction"}},
        {fire(&Hub::FireTileTouched, AnalyticsUserInputData()), {"TileTouched"}},
        {fire(&Hub::FireAppRated, AnalyticsRateMeData().SetStars(5)), {"AppRated", "GameRate"}},
        {fire(&Hub::FireAdLoading, AnalyticsAdData()), {"AdLoading", "AppAd"}},
        {fire(&Hub::FireAdPaid, AnalyticsAdData()), {"AdPaid"}},
        {fire(&Hub::FireExperimentRunning, AnalyticsExperimentData().SetExperimentName("a")), {"ExperimentRunning", "AbTestGroup"}},
        {fire(&Hub::FireItemReceived, AnalyticsItemReceivedData()), {"ItemReceived", "ItemAction"}},
        {fire(&Hub::FirePurchaseCurrencySucceeded, AnalyticsIAPData().SetItemPrice(Decimal{2'500'000, 0})), {"PurchaseCurrencySucceeded", "Transaction"}},
        {fire(&Hub::FireLog, AnalyticsLogData().SetType("Error")), {"Log", "AppError"}},
        {fire(&Hub::FireLog, AnalyticsLogData().SetType("Log")), {"Log"}},
    };
    told.clear();
    for (auto& each : cases) {
        each.fire();
        EXPECT_EQ(TakeNames(), each.told);
    }
}

TEST_F(AnalyticsServicesTests, AnHourWithoutANetworkIsNoEvent) {
    told.clear();
    for (int i = 0; i < 3600; ++i) Step(1);
    for (const std::string& name : TakeNames()) {
        EXPECT_NE(name, "Log");
        EXPECT_NE(name, "AppError");
    }
}

}  // namespace
}  // namespace Corvex::AnalyticsDataDispatching
