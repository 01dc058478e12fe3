#include "game/backend/ClientTest.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/records/ClubRecords.h"
#include "game/backend/records/HallOfFameEntry.h"
#include "game/backend/records/PurchaseResult.h"

namespace Corvex {

using enum LambdaInvocationType;

TEST_F(ClientTest, RequestContainsDeviceAndPlayerData) {
    FetchConfiguration();
    GetProgress().SetMaxLevel(4);
    client.RunLambdaFunction("path", {{"platform", "?"}, {"a", 1}}, RunInParallel, 10, {});
    Step();

    ASSERT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls[0].path, "path");
    EXPECT_EQ(calls[0].headers.at("x-api-key"), CredentialsObject::GetData().apiGatewayApiKey);
    EXPECT_FALSE(calls[0].headers.at("cognito-identity-id").empty());
    EXPECT_EQ(calls[0].body.size(), 1u);

    const Json sent = calls[0].Read();
    EXPECT_EQ(sent.begin().key(), "platform");   // the parameters keep their order
    EXPECT_EQ(sent["platform"], "Android");
    EXPECT_EQ(sent["storeType"], 2);
    EXPECT_EQ(sent["limitedAdTracking"], "False");
    EXPECT_TRUE(sent["adid"].is_null());
    EXPECT_EQ(sent["progressLevelNumber"], 5);
    EXPECT_TRUE(sent["tileSets"].is_string());
    EXPECT_FALSE(sent.contains("firebaseRemoteConfig"));
}

TEST_F(ClientTest, EachAnswerCausesExactlyOneCallback) {
    const auto pack = [](const char* reply) { return CompressionWrapper::Wrap(Json::parse(reply)).dump(); };
    const struct {
        std::string body;
        int status;
        std::string heard;
    } cases[] = {
        {R"({"result": 5})", 200, "result 5, "},
        {pack(R"({"result": [1]})"), 200, "result [1], "},
        {"{}", 200, R"(result "", )"},
        {R"({"handledError": null, "result": 5})", 200, "result 5, "},
        {pack(R"({"handledError": {"identifier": 3}})"), 200, R"(error {"identifier":3,"_lambda":"path"}, )"},
        {R"({"handledError": {"a": 1}, "unhandledError": {"b": 2}})", 200, R"(error {"b":2,"_lambda":"path"}, )"},
        {R"({"unhandledError": [1]})", 200, "error [1], "},
        {"[]", 200, "exception 200 [], "},
        {"<html>", 200, "exception 200 <html>, "},
        {R"({"gzip": "?"})", 200, R"(exception 200 {"gzip": "?"}, )"},
        {R"({"result": 5})", 502, R"(exception 502 {"result": 5}, )"},
    };
    FetchConfiguration();
    for (auto& [body, status, expected] : cases) {
        Answer(body, status);
        const auto request = client.RunLambdaFunction("path", Json::object(), RunInParallel, 10, Note());
        EXPECT_EQ(TakeHeard(), "");
        Step();
        EXPECT_EQ(TakeHeard(), expected) << body;
        EXPECT_TRUE(request->IsCompleted());
        EXPECT_EQ(request.use_count(), 1) << "a finished request must be released";
        EXPECT_EQ(TakeReports(), expected.starts_with("result") ? "LambdaStarted, LambdaEnded True, "
                                                                : "LambdaStarted, LambdaEnded False, ");
    }
}

TEST_F(ClientTest, RequestIsRefusedIfItIsAlreadyRunningOrOffline) {
    const auto run = [&](LambdaInvocationType type) {
        return client.RunLambdaFunction("path", Json::object(), type, 10, {.onFailure = [&](const ComposedErrorCode& refusal) {
                                            heard += refusal.originJsonData["errorType"];
                                        }});
    };
    FetchConfiguration();
    EXPECT_TRUE(run(IgnoreNewWhenRunning));
    EXPECT_FALSE(run(IgnoreNewWhenRunning));
    EXPECT_EQ(TakeHeard(), "Lambda is already running");
    EXPECT_TRUE(run(RunInParallel));
    Step();
    EXPECT_EQ(calls.size(), 2u);
    EXPECT_TRUE(run(IgnoreNewWhenRunning));
    Step();

    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    TakeReports();
    EXPECT_FALSE(run(RunInParallel));
    EXPECT_EQ(TakeHeard(), "no Internet Connection Error");
    EXPECT_EQ(TakeReports(), "LambdaSkipped, ");
}

TEST_F(ClientTest, EarlyRequestsWaitForTheConfiguration) {
    client.configurationNeeded.Add([&] { heard += "needed, "; });
    const auto run = [&](const char* path) {
        return client.RunLambdaFunction(path, Json::object(), IgnoreNewWhenRunning, 10, Note());
    };
    const auto request = run("path");
    EXPECT_FALSE(run("path"));
    EXPECT_EQ(TakeHeard(), R"(needed, error {"errorType":"Lambda is already running",)"
                           R"("errorMessage":"Lambda has been already called and it is pending a response.","identifier":7}, )");
    Answer(R"({"handledError": {}})");
    client.GetConfigurationAsync(false, false, {});
    for (int i = 0; i < 3; ++i) Step();
    EXPECT_EQ(calls.size(), 1u) << "the request must still wait after an error";
    FetchConfiguration();
    for (int i = 0; i < 3; ++i) Step();
    EXPECT_EQ(calls.size(), 1u);
    EXPECT_EQ(TakeHeard(), R"(result "", )");
    EXPECT_TRUE(request->IsCompleted());
}

TEST_F(ClientTest, WaitingForTheConfigurationTimesOut) {
    const auto request = client.RunLambdaFunction("path", Json::object(), RunInParallel, 10, Note());
    for (int i = 0; i < 90; ++i) Step(0.1);
    EXPECT_FALSE(request->IsCompleted());
    for (int i = 0; i < 20; ++i) Step(0.1);
    EXPECT_TRUE(request->IsCompleted());
    EXPECT_NE(TakeHeard().find("get Configuration Must Be Called First"), std::string::npos);
    EXPECT_EQ(TakeReports(), "LambdaStarted, LambdaEnded False, ");
    EXPECT_TRUE(calls.empty());
}

TEST_F(ClientTest, OnlyEqualRequestsShareAnAnswer) {
    FetchConfiguration();
    for (const char* account : {"lena", "lena", "marco"}) client.GetFriendsProgressAsync(account, Note());
    Step();
    ASSERT_EQ(calls.size(), 2u);
    EXPECT_EQ(calls[1].Read()["accessToken"], "marco");
    EXPECT_EQ(TakeHeard(), R"(result "", result "", result "", )");
}

TEST_F(ClientTest, EachSubscriberIsCalledEvenIfOthersThrow) {
    FetchConfiguration();
    Answer(R"({"result": [{"leaderboardId": "0_0_1"}]})");
    const auto request = client.GetHallOfFameAsync({.onResult = [](auto&) { throw std::runtime_error("on purpose"); }});
    const auto join = [&](LambdaCallbacks<Json> callbacks) {
        return client.RunLambdaFunction(client.GetLambdas().GetHallOfFame, Json::object(), SubscribeToPending, 10,
                                        std::move(callbacks));
    };
    EXPECT_EQ(join({.onResult = [](const Json&) { throw LambdaResultError("no such list"); },
                    .onFailure = Note("second: ").onFailure}),
              request);
    EXPECT_EQ(client.GetHallOfFameAsync({.onResult = [&](auto& entries) { heard += entries.at(0).leaderboardId; }}),
              request);
    Step();
    EXPECT_EQ(calls.size(), 1u);
    EXPECT_EQ(TakeHeard(), R"(second: exception 200 {"result": [{"leaderboardId": "0_0_1"}]}, 0_0_1)");
}

TEST_F(ClientTest, InvalidResultIsReportedAsAFailure) {
    FetchConfiguration();
    for (const char* result : {R"({"result": "?"})", "{}"}) {
        Answer(result);
        client.JoinClub("club", {.onResult = [&](auto&) { heard += "result"; }, .onFailure = Note().onFailure});
        Step();
        EXPECT_EQ(TakeHeard(), fmt::format("exception 200 {}, ", result));
    }
    Answer(R"({"result": null})");
    client.GetPrivateClubProfile(Clubs::ClubInformation::all,
                                 {.onResult = [&](auto& club) { heard += club ? "one" : "none"; }});
    Step();
    EXPECT_EQ(TakeHeard(), "none");
    EXPECT_EQ(calls.back().Read()["projectedAttributes"], -1);
}

TEST_F(ClientTest, MissingParametersAreSentAsNull) {
    FetchConfiguration();
    const auto getSent = [&](const char* parameter) {
        Step();
        return calls.back().Read()[parameter].dump();
    };
    client.GetLeaderboardRankingAsync(TournamentTypes::UserBlueStar, "", 100, {});
    EXPECT_EQ(getSent("leaderboardId"), "null");
    client.SearchClubs({.showFullClubs = true}, {});
    EXPECT_EQ(getSent("searchFilter"), R"({"clubName":"","showFullClubs":true,"levelRequired":0,"countryCode":null})");
    client.CreateClub({.clubName = "Owls"}, {});
    const std::string club = getSent("clubData");
    EXPECT_NE(club.find(R"("clubMotto":null)"), club.npos) << club;
    EXPECT_NE(club.find(R"("clubLanguage":null)"), club.npos) << club;
}

TEST_F(ClientTest, PurchaseNeverGrantsMoreThanWasBoughtOrTakesGoods) {
    GetConfiguration().bundles.push_back(
        {.id = "box", .productId = "box", .goods = {{GoodType::PowerUpHint, 2}, {GoodType::Gold, 100}}});
    FetchConfiguration();
    const struct {
        const char* answer;
        int hints, gold;
    } cases[] = {
        {R"({"PowerUpHint": 2, "Gold": 100})", 2, 100},
        {R"({"PowerUpHint": 1})", 1, 0},
        {R"({"Gold": -100000})", 2, 100},
        {R"({"Gold": 2000000000})", 2, 100},
        {R"({"Gold": 100, "PowerUpBomb": 5})", 2, 100},
    };
    for (const auto& [answer, hints, gold] : cases) {
        Answer(fmt::format(R"({{"result": {{"bundle": {{"id": "box", "goods": {}}}, "protectedGoods": {{"Gold": -1}}}}}})",
                           answer));
        std::optional<PurchaseResult> result;
        client.BuyWithVCAsync("box", {}, {.onResult = [&](const PurchaseResult& given) { result = given; }});
        Step();
        ASSERT_TRUE(result) << answer;
        EXPECT_EQ(result->bundle.goods[GoodType::PowerUpHint], hints) << answer;
        EXPECT_EQ(result->bundle.goods[GoodType::Gold], gold) << answer;
        EXPECT_TRUE(result->protectedGoods.empty());
    }
}

TEST_F(ClientTest, PurchaseIsGrantedEvenIfItsBundleWasRemoved) {
    auto& bundles = GetConfiguration().bundles;
    bundles.push_back({.id = "box", .productId = "box", .goods = {{GoodType::Gold, 100}}, .pictureIds = {5}});
    FetchConfiguration();
    Answer(R"({"result": {"bundle": {"goods": {"Gold": 100}, "pictureIds": [5, 6], "tileSetIds": [3],
                                     "collectables": {"0": {"collectables": {"1": 99}}}}}})");
    std::optional<PurchaseResult> result;
    client.BuyWithVCAsync("box", {}, {.onResult = [&](const PurchaseResult& given) { result = given; }});
    std::erase_if(bundles, [](const Bundle& bundle) { return bundle.id == "box"; });
    Step();
    ASSERT_TRUE(result);
    EXPECT_EQ(result->bundle[GoodType::Gold], 100);
    EXPECT_EQ(result->bundle.pictureIds, std::vector<int>{5});
    EXPECT_TRUE(result->bundle.tileSetIds.empty());
    EXPECT_TRUE(result->bundle.collectables.empty());
}

TEST_F(ClientTest, ClubAnswersSwitchMaintenanceOnAndOff) {
    FetchConfiguration();
    client.maintenanceChange.Add([&] { heard += client.GetClubsMaintenance() ? "on " : "off "; });
    const struct {
        const char* reply;
        const char* heard;
        std::optional<std::int64_t> until;
    } cases[] = {
        {R"({"handledError": {"identifier": 939, "data": {"maintenanceUntil": 77}}})", "on ", 77},
        {R"({"handledError": {"identifier": 938}})", "", 77},
        {R"({"handledError": {"identifier": 903}})", "off ", {}},
        {R"({"handledError": {"identifier": 938}})", "on ", {}},
        {R"({"result": []})", "off ", {}},
    };
    for (auto& [reply, expected, until] : cases) {
        Answer(reply);
        client.FetchSuitableClubs({});
        Step();
        EXPECT_EQ(TakeHeard(), expected) << reply;
        EXPECT_EQ(client.GetClubsMaintenanceUntil(), until) << reply;
    }
}

TEST_F(ClientTest, ServerIsSeenAgainAfterThePlayerReturns) {
    int seen = 0;
    client.serverSeen.Add([&] { ++seen; });
    FetchConfiguration();
    client.FetchSuitableClubs({});
    Step();
    EXPECT_EQ(seen, 1);
    Engine::World::Get().SetFocus(false);
    EXPECT_FALSE(client.HasSeenServer());
    client.FetchSuitableClubs({});
    Step();
    EXPECT_EQ(seen, 2);
}

TEST_F(ClientTest, AnswersAreDroppedWhileTheGameQuits) {
    FetchConfiguration();
    client.RunLambdaFunction("path", Json::object(), RunInParallel, 10, Note());
    Engine::World::Get().Quit();
    Step();
    EXPECT_EQ(TakeHeard(), "");
}

TEST_F(ClientTest, RepeatedNetworkErrorsAreLoggedOnce) {
    FetchConfiguration();
    AnalyticsDataDispatching::AnalyticsDataDispatcher::lastProblemTimes.clear();   // forget errors of other tests
    TakeLog();
    for (int i = 0; i < 2; ++i) {
        answers.push_back({.isCut = true});
        client.RunLambdaFunction("path", Json::object(), RunInParallel, 10, Note());
        Step();
    }
    EXPECT_EQ(TakeHeard(), "exception 0 , exception 0 , ");
    const std::string log = TakeLog();
    EXPECT_EQ(std::ranges::count(log, '\n'), 1) << log;
    EXPECT_NE(log.find("[logCode:HttpError]"), log.npos);
}

}  // namespace Corvex
