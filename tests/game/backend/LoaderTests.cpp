#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/PlayerTest.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using Engine::Json;

class LoaderTest : public PlayerTest {
protected:
    LoaderTest() {
        const auto note = [this](auto& event, const char* name) { event.Add([this, name] { story += name; }); };
        note(loader.versionCheckFinished, "version ");
        note(loader.serverConfigurationsLoaded, "loaded ");
        note(loader.getConfigurationEnded, "ended ");
    }

    Backend::Configuration Request() {
        loader.TryToGetConfiguration([this](bool succeeded) { story += succeeded ? "well" : "badly"; });
        auto request = std::move(backend->configurations.front());
        backend->configurations.pop_front();
        return request;
    }
    std::string TakeStory() { return std::exchange(story, {}); }

    GameConfigBehaviour& config = *DataFramework::Get<GameConfigBehaviour>();
    GameConfigLoader& loader = *DataFramework::Get<GameConfigLoader>();
    std::string story;
};

TEST_F(LoaderTest, ListenersAreCalledAfterAllDocumentsWereUpdated) {
    loader.serverConfigurationsLoaded.Add([&] {
        EXPECT_EQ(GetConfiguration().country, "PT");
        EXPECT_TRUE(config.GetAdsConfiguration().IsFreeGoldAllowed());
    });
    const auto request = Request();
    loader.TryToGetConfiguration();
    EXPECT_TRUE(backend->configurations.empty()) << "only one request may run at a time";

    request.onResult(Json::parse(R"({"gameConfiguration": {"country": "PT", "core": {"segmentations": [{"id": "all"}]},
                                                           "contentContainer": {"cities": [
                                                               {"levelCount": 1, "gates": [{"levelNumber": 1}]}]}},
                                     "adsConfiguration": {"freeGoldAllowed": true}})"));
    EXPECT_EQ(TakeStory(), "version loaded ended well");
    EXPECT_TRUE(loader.GetServerConfigurationsReceived());
    EXPECT_FALSE(loader.IsGettingConfiguration());
}

TEST_F(LoaderTest, ConfigurationIsRequestedAgainForANewAccount) {
    const auto request = Request();
    loader.RequestConfigurationForNewAccount();
    EXPECT_TRUE(backend->configurations.empty());
    request.onException({"no answer", 0, ""});
    EXPECT_EQ(std::exchange(backend->configurations, {}).size(), 1u);
}

TEST_F(LoaderTest, UnchangedAnswerKeepsTheDocument) {
    const Json reply = Json::parse(R"({"gameConfiguration": {"country": "PT", "core": {"segmentations": [{"id": "all"}]},
                                                            "contentContainer": {"cities": [
                                                                {"levelCount": 1, "gates": [{"levelNumber": 1}]}]}}})");
    Request().onResult(reply);
    const auto document = GetConfiguration().shared_from_this();
    Request().onResult(reply);
    EXPECT_EQ(&GetConfiguration(), document.get());

    config.UpdateGameConfiguration(R"({"country": "ES", "core": {},
                                       "contentContainer": {"cities": [{"levelCount": 1, "gates": [{"levelNumber": 1}]}]}})");
    Request().onResult(reply);
    EXPECT_EQ(GetConfiguration().country, "PT");
}

TEST_F(LoaderTest, BackendSetsTheClubUnlessThePlayerHasJustChangedIt) {
    const auto answer = [](const char* club) {
        Json reply = Json::parse(R"({"gameConfiguration": {"core": {}, "contentContainer": {"cities": [
            {"levelCount": 1, "gates": [{"levelNumber": 1}]}]}}})");
        reply["gameConfiguration"]["clubProfile"]["clubId"] = club;
        return reply;
    };
    ClubSettings& clubs = hub->GetSettings().GetClubSettings();
    Request().onResult(answer("owls"));
    EXPECT_EQ(clubs.GetClubId(), "owls");

    const auto request = Request();
    clubs.HandleNewUsersClub(nullptr);   // the player leaves the club
    request.onResult(answer("owls"));
    EXPECT_FALSE(clubs.IsInClub());

    const auto lostRequest = Request();
    clubs.HandleNewUsersClub(nullptr);
    lostRequest.onException({"no answer", 0, ""});
    Request().onResult(answer("owls"));
    EXPECT_TRUE(clubs.IsInClub()) << "even an unchanged answer must restore the backend's club";
}

TEST_F(LoaderTest, CityOpensOnItsReleaseDateWithAnUnchangedDocument) {
    const Json city = {{"levelCount", 1}, {"gates", {{{"levelNumber", 1}}}}};
    Json next = city;
    next.update({{"cityId", 1}, {"releaseTimestamp", Engine::Clock::GetUnixMilliseconds() + 3'600'000}});
    const Json reply = {{"gameConfiguration", {{"core", {{"segmentations", {{{"id", "all"}}}}}},
                                               {"contentContainer", {{"cities", {city, next}}}}}}};
    Request().onResult(reply);
    EXPECT_EQ(GetConfiguration().GetCities(true).size(), 1u);
    Engine::Clock::Advance(3601);
    Request().onResult(reply);
    EXPECT_EQ(GetConfiguration().GetCities(true).size(), 2u);
}

TEST_F(LoaderTest, InvalidAnswersAreReportedAsFailures) {
    Request().onResult("");
    EXPECT_EQ(TakeStory(), "ended badly");
    Request().onError({{"identifier", 99999999999999}});
    EXPECT_EQ(TakeStory(), "version ended badly");
    EXPECT_FALSE(loader.IsGettingConfiguration());
    TakeLog();
}

TEST_F(LoaderTest, VersionStatusDependsOnTheErrorMessage) {
    using enum GameConfigLoader::VersionStatus;
    const struct {
        const char* message;
        GameConfigLoader::VersionStatus status;
    } cases[] = {
        {"Update required", Deprecated}, {"Update recommended", RunningButNewVersionAvailable},
        {"Not live yet", NotLiveYet},    {"Maintenance", Maintenance},
        {"What?", Running},
    };
    for (auto& [message, status] : cases) {
        Request().onError({{"name", "update Version Error"}, {"message", message}});
        EXPECT_EQ(TakeStory(), "version ended badly") << message;
        EXPECT_EQ(loader.GetStatus(), status) << message;
        EXPECT_EQ(hub->GetSettings().GetUpdateRequired(), status == Deprecated) << message;
    }
}

TEST_F(LoaderTest, MissingNetworkDoesNotChangeTheVersionStatus) {
    loader.SetVersionCheckResult(GameConfigLoader::VersionStatus::Maintenance);
    TakeStory();
    Request().onError({{"errorType", "no Internet Connection Error"}});
    EXPECT_EQ(TakeStory(), "ended badly");
    EXPECT_EQ(loader.GetStatus(), GameConfigLoader::VersionStatus::Maintenance);
}

TEST_F(LoaderTest, ConfigurationIsRequestedWhenTheBackendIsNeeded) {
    hub->StartRoutine(hub->Start());
    for (int i = 0; i < 3; ++i) Step();   // loads the player, and then requests the configuration
    backend->configurations.at(0).onException({"no answer", 0, ""});
    backend->configurations.clear();
    const auto ask = [this] {
        DataFramework::Get<AWSCognitoLambda>()->configurationNeeded();
        return std::exchange(backend->configurations, {}).size();
    };
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    EXPECT_EQ(ask(), 0u) << "the last request was only a moment ago";
    for (int i = 0; i < 60; ++i) Step(0.1);
    EXPECT_EQ(ask(), 1u);
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
}

TEST_F(LoaderTest, ReturningPlayerGetsTheLatestConfiguration) {
    const auto comeBackAfter = [this](int seconds) {
        Engine::World::Get().SetFocus(false);
        Engine::Clock::Advance(seconds);   // no frames pass while the game is in the background
        Engine::World::Get().SetFocus(true);
        Step();
        return std::exchange(backend->configurations, {}).size();
    };
    EXPECT_EQ(comeBackAfter(6), 0u) << "the request contains facts about the player, who isn't loaded yet";
    hub->StartRoutine(hub->Start());
    for (int i = 0; i < 3; ++i) Step();   // loads the player, and then requests the configuration
    backend->configurations.at(0).onException({"no answer", 0, ""});
    backend->configurations.clear();

    EXPECT_EQ(comeBackAfter(4), 0u);
    GameConfigBehaviour::blockConfigReload = true;
    EXPECT_EQ(comeBackAfter(2), 0u);
    GameConfigBehaviour::blockConfigReload = false;
    EXPECT_EQ(comeBackAfter(0), 1u);
}

TEST_F(LoaderTest, NotificationsAreChosenByTimerPriorityAndLevel) {
    AddTexts({{"en", {{"t1", "Come back"}, {"m1", "."}, {"t2", "Ahoy"}, {"m2", "."}, {"t3", "Land ho"}, {"m3", "."},
                      {"t4", "Psst"}}}});
    config.GetLocalNotificationConfiguration().UpdateContent(R"({"localNotifications": {
        "timers": [{"id": "hour", "sendAfterHours": 1}, {"id": "day", "sendAfterHours": 24}],
        "notifications": [
            {"timerIDs": ["hour"], "priority": -1, "locTextTitleId": "t4", "locTextMessageId": "m4"},
            {"timerIDs": ["hour"], "priority": 1, "locTextTitleId": "t1", "locTextMessageId": "m1"},
            {"timerIDs": ["hour"], "priority": 0, "locTextTitleId": "t2", "locTextMessageId": "m2"},
            {"timerIDs": ["hour", "day"], "priority": 0, "condition": {"minLevel": 5},
             "locTextTitleId": "t3", "locTextMessageId": "m3"}
        ]}})");
    const auto getTitles = [this] {
        std::vector<std::string> titles;
        for (auto& reminder : config.GetLocalNotificationConfiguration().GenerateLocalNotifications()) {
            titles.push_back(reminder.title);
        }
        return titles;
    };
    EXPECT_EQ(getTitles(), std::vector<std::string>{"Ahoy"});
    GetProgress().SetMaxLevel(4);
    EXPECT_EQ(getTitles().size(), 2u);
    EXPECT_EQ(getTitles()[1], "Land ho");
}

}  // namespace Corvex
