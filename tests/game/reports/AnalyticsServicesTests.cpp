#include "game/reports/AnalyticsServices.h"

#include <mutex>

#include "engine/platform/Files.h"
#include "engine/platform/HttpsServer.h"
#include "engine/platform/Platform.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/Prices.h"
#include "game/analytics/records/AppRecords.h"
#include "game/logins/GoogleSignInHelper.h"
#include "game/logins/LoginTroubles.h"
#include "game/popups/framework/PopupManager.h"
#include "game/reports/ReportsTest.h"
#include "game/reports/WithTrackers.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "sdk/common/settings/ServiceHosts.h"
#include "services/Services.h"
#include "services/collector/Collector.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using Vantor::AnalyticsSdk::ReadBox;
using Vantor::CommonSdk::ServiceHosts;
using Names = std::vector<std::string>;

// Runs the analytics server behind a real socket. No other service answers. The player has updated from a version of the game
// without this SDK.
class WithCollector {
protected:
    WithCollector() {
        ServiceHosts hosts = ServiceHosts::Get();
        hosts.serviceDomain = server.host;
        ServiceHosts::Set(hosts);
        Engine::WebRequest::TrustOnly(server.certificate);
        const auto folder = Engine::Files::GetDataFolder() / "com.vantor.mirex";
        std::filesystem::create_directories(folder);
        Engine::Files::Write(
            folder / ".library-versions.json",
            Engine::Json{{"AppVersion", Engine::Platform::GetAppVersion()}, {"Libraries", Engine::Json::object()}}.dump());
        for (const char* other : {"https://auth-", "https://compliance-", "https://ccpa.", "https://profanity-filter-",
                                  "https://logs-", "https://backend.localhost/"}) {
            Engine::WebRequest::Serve(other, [](auto&, auto&) { return Engine::WebAnswer{.delay = 1e9}; });
        }
    }

    std::vector<std::string> TakeBoxes() {
        std::scoped_lock guard(lock);
        return std::exchange(boxes, {});
    }

private:
    std::mutex lock;
    std::vector<std::string> boxes;
    Engine::HttpsServer server{[this](Engine::HttpsServer::Connection& sender) {
        const std::string request = sender.Read();
        std::unique_lock guard(lock);
        boxes.push_back(request.substr(request.find("\r\n\r\n") + 4));
        guard.unlock();
        sender.Answer("200 OK", "");
    }, {.host = "analytics-com.corvexplay.lanternharbor-prd.localhost"}};
};

class AnalyticsServicesTests : public WithCollector, public WithTrackers, public ReportsTest {
protected:
    AnalyticsServicesTests() { Step(1); }

    void StartTimed() {
        Zuzivaz::LevelData data = DrawRow("aabb");
        data.timeToClear = 10;
        Start(data);
        Tap({0, 0, 0});   // the clock waits for the first tap
    }
    void AnswerWhenTimeIsUp(const char* button) {
        const auto waitFor = [this](const std::string& name) {
            StepUntil([&] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == name; });
            Step(1);
        };
        waitFor("PopupContinue");
        TapPopup(button);
        if (std::string_view(button) == "Panel/No") waitFor("PopupFail");
    }

    static std::string GetId(const CollectedEvent& event) { return event.fields["eventUUID"].get<std::string>(); }

    // Waits until the server has received all expected events. Returns the fields of all received events by event UUID.
    std::map<std::string, Engine::Json> Receive(const std::vector<CollectedEvent>& expected) {
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        AnalyticsService::GetService().Flush();
        std::map<std::string, Engine::Json> received;
        const auto hasArrived = [&](const CollectedEvent& event) { return received.contains(GetId(event)); };
        for (int frames = 0; frames < 5000 && !std::ranges::all_of(expected, hasArrived); ++frames) {
            Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            for (const std::string& box : TakeBoxes()) {
                for (auto& event : ReadBox(box)) received[GetId(event)] = event.fields;
            }
        }
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
        return received;
    }
};

TEST_F(AnalyticsServicesTests, EachRoundIsReportedToAllServices) {
    for (Services::SimulatedTracker* each : GetAll()) each->calls.clear();
    told.clear();
    StartTimed();
    GetPlayer().GetConsumables().SetGold(GetPriceOf("continue1").gold);
    Tap({4, 0, 0});
    StepUntil([this] { return controller->CanUndo(); });
    controller->OnSpecialButtonClicked(Zuzivaz::SpecialType::Undo);
    AnswerWhenTimeIsUp("Panel/Yes");
    WaitForPlayer();
    PlayToWin();
    const int score = GetModel().GetGameScore();
    LeaveWonLevel();
    StartTimed();
    AnswerWhenTimeIsUp("Panel/No");
    StartTimed();
    controller->QuitLevel();

    Names names;
    std::vector<Engine::Json> rounds;
    std::int64_t lastId = -1;
    for (auto& event : told) {
        if (event.name == "GameCustom") {   // these events must be numbered consecutively
            const std::int64_t id = std::stoll(event.fields["customData"]["eventId"].get<std::string>());
            EXPECT_TRUE(lastId == -1 || id == lastId + 1) << GetName(event);
            lastId = id;
        }
        const std::string name = GetName(event);
        if (name.starts_with("Level") || name.starts_with("Round")) names.push_back(name);
        if (name.starts_with("Round")) rounds.push_back(event.fields);
    }
    ASSERT_EQ(names, (Names{"LevelStarted", "RoundStart", "LevelWon", "RoundEnd", "LevelStarted", "RoundStart", "LevelLost",
                            "RoundEnd", "LevelStarted", "RoundStart", "LevelCancelled", "RoundEnd"}));
    for (int i = 0; i < 6; i += 2) EXPECT_EQ(rounds[i]["roundUUID"], rounds[i + 1]["roundUUID"]);
    EXPECT_NE(rounds[0]["roundUUID"], rounds[2]["roundUUID"]);
    const Engine::Json& won = rounds[1];
    EXPECT_EQ(won["resultType"], "Win");
    EXPECT_EQ(won["score"], score);
    EXPECT_EQ(won["customData"]["level.undoPowerUpsUsed"], "1");
    EXPECT_EQ(won["customData"]["ContinuesUsed"], "1");
    EXPECT_EQ(rounds[3]["resultType"], "Lose");
    EXPECT_EQ(rounds[5]["resultType"], "Close");

    const auto heard = [](Services::SimulatedTracker& tracker, const std::string& name) {
        return std::ranges::count(TakeNames(tracker), name);
    };
    EXPECT_EQ(heard(*firebase, "level_started"), 3);
    EXPECT_EQ(heard(*facebook, "LevelStarted"), 3);
    EXPECT_GT(adjust->calls.size(), 3u);

    const auto sent = std::exchange(told, {});
    const auto received = Receive(sent);
    for (auto& event : sent) {
        const auto found = received.find(GetId(event));
        ASSERT_TRUE(found != received.end()) << GetName(event);
        EXPECT_EQ(found->second, event.fields);
    }
}

TEST_F(AnalyticsServicesTests, EventsContainThePlayersState) {
    GetPlayer().GetConsumables().SetGold(120);
    told.clear();
    analytics.FireAppRated(AnalyticsRateMeData());
    const Engine::Json player = told.front().fields["customData"];
    EXPECT_EQ(player["player.inventory.gold"], "120");
    for (const char* part : {"inventory", "progress", "other"}) {
        EXPECT_FALSE(player.contains(fmt::format("player.{}.failedToFill", part))) << part;
    }
}

TEST_F(AnalyticsServicesTests, FailedRequestKeepsTheAdvertisingId) {
    const auto id = AnalyticsDataDispatcher::adId;
    AnalyticsServices::AdvertisingIdentifierCallback({}, false, "no such service");
    EXPECT_TRUE(id && AnalyticsDataDispatcher::adId == id);
    EXPECT_EQ(AnalyticsDataDispatcher::limitedAdTracking, false);
    EXPECT_EQ(std::exchange(errors, {}).size(), 1u);   // the failure is logged
}

TEST_F(AnalyticsServicesTests, AnHourWithoutANetworkCausesNoErrorEvents) {
    told.clear();
    for (int i = 0; i < 3600; ++i) Step(1);
    for (auto& event : told) {
        EXPECT_NE(GetName(event), "Log");
        EXPECT_NE(GetName(event), "AppError");
    }
}

// Players who close the game during a level lose a life at the next start, as soon as their progress was loaded and repaired.
// Google logs them in even earlier.
TEST(AnalyticsAtTheStart, LoadingIsReported) {
    const auto wait = [] {
        for (int seconds = 0; seconds < 20; ++seconds) Engine::World::Get().Step(1);
    };
    constexpr Engine::UtcTime now = std::chrono::sys_days(std::chrono::year(2026) / 3 / 5);
    StartGame(now);
    LoginTroubles::Get().person = "lena";
    DataFramework::Get<GoogleSignInHelper>()->SignIn([](SignInResult) {}, /*onlySilently=*/false, /*autoLogin=*/false);
    wait();   // events are sent in batches
    GetPlayer().GetConsumables().HandleLevelStart(/*hasUnlimitedHearts=*/false);
    GetPlayer().GetProgress().SetMaxLevel(5);   // the saved levels before it have no scores, so they need a repair
    GetPlayer().SaveNow();
    EndGame();
    Services::Install();
    DataFramework::GetInstance();
    wait();   // the game shows its first screen before it loads the player's state
    StartGame(now);
    wait();

    Names reasons, names;
    for (const std::string& box : Services::Collector::Get().boxes) {
        for (auto& event : ReadBox(box)) {
            if (event.name == "ItemAction") reasons.push_back(event.fields["customData"]["reason"].get<std::string>());
            if (event.name == "GameCustom") names.push_back(event.fields["eventName"].get<std::string>());
        }
    }
    EXPECT_EQ(std::ranges::count(names, "ProgressRepaired"), 1);
    EXPECT_EQ(std::ranges::count(names, "ThirdPartyLoginSucceeded"), 2) << "one for each start";
    EXPECT_EQ(reasons, Names{"TempHeartLoss"});
    LoginTroubles::Get() = {};
}

}  // namespace
}  // namespace Corvex::AnalyticsDataDispatching
