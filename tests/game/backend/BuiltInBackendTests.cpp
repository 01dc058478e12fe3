#include <sys/resource.h>

#include "game/backend/BuiltInBackendTest.h"
#include "game/foundation/extensions/Translation.h"
#include "services/backend/BackendContent.h"

namespace Corvex {

using Engine::Json;
using enum ThirdPartyLoginTypes;

TEST_F(BuiltInBackendTest, BackendImplementsAllFunctions) {
    const auto& functions = Services::BackendFunction::GetAll();
    std::size_t count = 0;
    Engine::ForEachField(paths, [&](std::string_view name, const std::string&) {
        EXPECT_TRUE(functions.contains(std::string(name))) << name;
        ++count;
    });
    EXPECT_EQ(functions.size(), count);
}

TEST_F(BuiltInBackendTest, UnauthorizedAndInvalidRequestsAreRejected) {
    const std::string body = CompressionWrapper::Wrap(Json::object()).dump();
    EXPECT_EQ(Send("a", paths.GetInbox, body).status, 200);
    EXPECT_EQ(Send("a", paths.GetInbox, body, "guess").status, 403);
    EXPECT_EQ(Send("", paths.GetInbox, body).status, 403);
    EXPECT_EQ(Send("a", "elsewhere", body).status, 404);
    EXPECT_EQ(Send("a", paths.GetInbox, "{}").status, 400);
    EXPECT_EQ(Get(Ask("a", &Lambdas::SyncUser, {{"userData", 5}})), 200);
    EXPECT_EQ(Get(Ask("a", &Lambdas::SyncUser, Json::array())), 200);
}

TEST_F(BuiltInBackendTest, LowerProgressReplacesTheSavedStateOnlyIfForced) {
    EXPECT_TRUE(Sync("phone", 5)["success"]);
    Restart();
    EXPECT_TRUE(Sync("phone", 6)["success"]);

    const Json refusal = Sync("phone", 0);   // as if the phone had lost its progress
    EXPECT_FALSE(refusal["success"]);
    EXPECT_EQ(refusal["userData"]["maxLevel"], 6);
    EXPECT_EQ(refusal["userData"]["cognitoIdOfLastUpdate"], "phone");

    EXPECT_TRUE(Sync("phone", 0, {{"forceOverride", true}})["success"]);
    EXPECT_TRUE(Sync("phone", 1)["success"]);
}

TEST_F(BuiltInBackendTest, StateThatLacksAPurchaseDoesNotOverwriteIt) {
    const auto sync = [&](const char* purchases) {
        return Sync("phone", 5, {{"userData", {{"maxLevel", 5}, {"grantedPurchases", purchases}}}});
    };
    EXPECT_TRUE(sync(R"(["first"])")["success"]);
    EXPECT_TRUE(sync(R"(["first","second"])")["success"]);
    const Json refusal = sync(R"(["first"])");   // as if restored from an old backup
    EXPECT_FALSE(refusal["success"]);
    EXPECT_EQ(refusal["userData"]["grantedPurchases"], R"(["first","second"])");
    EXPECT_FALSE(Sync("phone", 5)["success"]);
    EXPECT_TRUE(sync(R"(["first","second","from another phone","third"])")["success"]);
    EXPECT_FALSE(sync(R"(["first","second","third"])")["success"]) << "a purchase of the saved state is missing";
}

// The highest level doesn't tell which state is newer if the player has won all levels, or repeats a level. So the backend
// also compares how many levels were won each day.
TEST_F(BuiltInBackendTest, OldBackupDoesNotOverwriteLaterWins) {
    const auto sync = [&](const Json& days) {
        return Sync("phone", 5, {{"userData", {{"maxLevel", 5}, {"segmentation", {{"LevelsWonLastDays", days}}}}}})["success"]
            .get<bool>();
    };
    const std::string monday = "1766966400000", tuesday = "1767052800000";
    EXPECT_TRUE(sync({{monday, 3}}));
    EXPECT_TRUE(sync({{monday, 4}}));
    EXPECT_FALSE(sync({{monday, 3}}));
    EXPECT_TRUE(sync({{monday, 4}, {tuesday, 1}}));
    EXPECT_FALSE(sync({{monday, 4}}));
    EXPECT_TRUE(sync({{tuesday, 1}})) << "older days may be missing";
}

TEST_F(BuiltInBackendTest, CallThatFailsHalfwayChangesNothing) {
    const Json scores = Json::array({{{"absoluteLevelIndex", 3}, {"score", 900}}});
    const Json invalidName = {{"maxLevel", 5}, {"profile", {{"userName", Json::array()}}}};
    Sync("phone", 5);
    EXPECT_EQ(Sync("phone", 5, {{"levelScores", scores}, {"userData", invalidName}}), 200);
    EXPECT_TRUE(Sync("phone", 6)["success"]);
    Services::BackendStore store;
    EXPECT_TRUE(store.state.accounts["phone"].levelScores.empty());
}

TEST_F(BuiltInBackendTest, OldGameVersionsCannotOverwriteNewerStates) {
    EXPECT_TRUE(Sync("phone", 5, {{"progressVersion", 3}})["success"]);
    const Json reply = Ask("phone", &Lambdas::SyncUser, {{"userData", Json::object()}, {"progressVersion", 2}});
    EXPECT_EQ(reply["handledError"]["identifier"], 601);
    EXPECT_EQ(reply["handledError"]["data"]["backendDataVersion"], 3);
}

TEST_F(BuiltInBackendTest, LineBreaksAreRemovedFromNames) {
    const auto filter = [&](const char* name) {
        return Sync("phone", 0, {{"userData", {{"profile", {{"userName", name}}}}}})["filteredName"];
    };
    EXPECT_EQ(filter("Ann%20Lee"), "");   // empty, because the name doesn't change
    EXPECT_EQ(filter("Ann%0ALee"), "Ann%20Lee");
}

TEST_F(BuiltInBackendTest, LoginConnectsAnotherDeviceToTheAccount) {
    Sync("phone", 5);
    EXPECT_FALSE(Login("phone", Facebook, "ann")["hasThirdPartyId"]);
    EXPECT_TRUE(Login("phone", Facebook, "ann")["hasThirdPartyId"]);
    EXPECT_EQ(Login("phone", Facebook, "bob"), 300) << "only one Facebook account can be linked";

    Sync("tablet", 2);
    EXPECT_TRUE(Login("tablet", Facebook, "ann")["hasThirdPartyId"]);
    EXPECT_EQ(Sync("tablet", 2)["userData"]["maxLevel"], 5);

    Sync("laptop", 2);
    EXPECT_FALSE(Login("laptop", Facebook, "carl")["hasThirdPartyId"]);
    EXPECT_EQ(Login("laptop", Facebook, "ann"), 300) << "carl's progress on the laptop must not be lost";
    Ask("laptop", &Lambdas::ThirdPartyLogin, {{"removeLinkedAccount", true}});
    EXPECT_TRUE(Login("laptop", Facebook, "ann")["hasThirdPartyId"]);
}

TEST_F(BuiltInBackendTest, ProgressIsFoundEvenIfAnotherLoginWasTriedFirst) {
    Sync("phone", 5);
    Login("phone", Facebook, "ann");
    for (const int wonMeanwhile : {0, 3}) {
        const std::string device = "device" + std::to_string(wonMeanwhile), player = "play" + device;
        Sync(device, wonMeanwhile);
        EXPECT_FALSE(Login(device, PlayService, player)["hasThirdPartyId"]);
        EXPECT_TRUE(Login(device, Facebook, "ann")["hasThirdPartyId"]);
        EXPECT_EQ(Sync(device, wonMeanwhile)["userData"]["maxLevel"], 5);
        EXPECT_TRUE(Login(device + "'s next", PlayService, player)["hasThirdPartyId"])
            << "the login that was tried first must now lead to the same account";
        EXPECT_EQ(Sync(device + "'s next", 0)["userData"]["maxLevel"], 5);
    }
    Login("new", Facebook, "somebody else");
    EXPECT_TRUE(Login("new", Facebook, "ann")["hasThirdPartyId"]) << "the wrong account has no progress and can be replaced";
    EXPECT_FALSE(Login("elsewhere", Facebook, "somebody else")["hasThirdPartyId"]);
}

TEST_F(BuiltInBackendTest, DeviceIdentifierDoesNotUnlockAnotherAccount) {
    Sync("victim", 5);
    Login("thief", OrbixOneTimeLinking, "victim");
    EXPECT_TRUE(Sync("thief", 0)["success"]);
    EXPECT_EQ(Sync("victim", 0)["userData"]["maxLevel"], 5);
}

TEST_F(BuiltInBackendTest, GiftsStayInTheInboxUntilRedeemed) {
    const auto getGifts = [&](const std::string& identity, const Json& excluded = Json::array()) {
        return Get(Ask(identity, &Lambdas::GetInbox, {{"excludedCodes", excluded}}))["unclaimedRequests"];
    };
    const Json gifts = getGifts("phone");
    ASSERT_EQ(gifts.size(), 1u);
    EXPECT_GT(gifts[0]["bundle"]["goods"]["Gold"], 0);
    const Json codes = Json::array({gifts[0]["redeemCode"]});
    EXPECT_EQ(getGifts("phone"), gifts);
    EXPECT_EQ(getGifts("phone", codes).size(), 0u);
    EXPECT_EQ(getGifts("tablet").size(), 1u);
    Engine::Clock::Stop(Engine::Clock::GetUtc() - std::chrono::hours(5));   // as if the player had corrected the clock
    EXPECT_EQ(getGifts("phone"), gifts);

    EXPECT_EQ(Get(Ask("tablet", &Lambdas::RedeemGiftCodes, {{"giftCodes", codes}})), 506);
    for (int i = 0; i < 2; ++i) {   // the second request simulates a retry after a lost answer
        EXPECT_TRUE(Get(Ask("phone", &Lambdas::RedeemGiftCodes, {{"giftCodes", codes}})).is_null());
    }
    EXPECT_EQ(getGifts("phone").size(), 0u);
    Engine::Clock::Advance(8 * 24 * 3600);
    EXPECT_EQ(getGifts("phone").size(), 1u);
}

TEST_F(BuiltInBackendTest, UnansweredRequestsOfFriendsAreKeptForAWeek) {
    Login("phone", Facebook, "lena");
    const auto countQuestions = [&] {
        const Json inbox = Get(Ask("phone", &Lambdas::GetInbox, {{"excludedCodes", Json::array()}}));
        return std::ranges::count_if(inbox["unclaimedRequests"],
                                     [](const Json& letter) { return letter.value("requestType", -1) == 0; });
    };
    std::ptrdiff_t questions = 0;
    for (int day = 0; day < 20; ++day) {
        Engine::Clock::Advance(24 * 3600);
        questions = countQuestions();
    }
    EXPECT_GE(questions, 7);
    EXPECT_LE(questions, 8);
}

TEST_F(BuiltInBackendTest, PlayersStayInTheirExperimentGroups) {
    const auto getExperiments = [&] {
        return Get(Ask("phone", &Lambdas::GetConfiguration, Json::object()))["experimentConfiguration"];
    };
    const Json experiments = getExperiments();
    ASSERT_FALSE(experiments["experiments"].empty());
    for (int i = 0; i < 10; ++i) {
        Restart();
        EXPECT_EQ(getExperiments(), experiments);
    }
}

TEST_F(BuiltInBackendTest, BackendCanSimulateErrors) {
    const std::string body = CompressionWrapper::Wrap({{"userData", {{"maxLevel", 5}}}}).dump();
    const auto sync = [&] { return Send("phone", paths.SyncUser, body); };
    BackendTroubles& troubles = BackendTroubles::Get();
    troubles = {.delay = 3, .refused = 1};
    EXPECT_EQ(sync().status, 503);
    EXPECT_EQ(sync().delay, 3);
    troubles = {.lost = 1};
    EXPECT_TRUE(sync().isCut);
    troubles = {.garbled = 1};
    EXPECT_FALSE(Json::accept(sync().body));

    troubles = {.isUnderMaintenance = true};
    EXPECT_EQ(Ask("phone", &Lambdas::GetConfiguration, Json::object())["handledError"]["message"], "Maintenance");
    EXPECT_EQ(Get(Ask("phone", &Lambdas::ClubsApiSearchClubs, Json::object())), 938);
    troubles = {.clubMaintenanceUntil = 1'900'000'000'000};
    EXPECT_EQ(Ask("phone", &Lambdas::ClubsApiLeaveClub, Json::object())["handledError"]["data"]["maintenanceUntil"],
              1'900'000'000'000);
    EXPECT_TRUE(Get(Ask("phone", &Lambdas::GetInbox, {{"excludedCodes", Json::array()}})).is_object());
    troubles = {};
    EXPECT_FALSE(Sync("phone", 0)["success"]) << "a request counts even if its answer is lost";
}

TEST_F(BuiltInBackendTest, UnreadableStateIsSetAside) {
    Engine::Files::Write(folder / "backend.json", "?");
    EXPECT_TRUE(Sync("phone", 5)["success"]);
    const auto isOld = [](const auto& file) {
        return file.path().filename().string().starts_with("backend.json.damaged");
    };
    EXPECT_EQ(std::ranges::count_if(std::filesystem::directory_iterator(folder), isOld), 1);
}

TEST_F(BuiltInBackendTest, FailedReadDoesNotLoseTheState) {
    Sync("phone", 5);
    rlimit usual = {};
    getrlimit(RLIMIT_NOFILE, &usual);
    const rlimit none = {0, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    EXPECT_THROW(Services::BackendStore(), std::runtime_error);
    setrlimit(RLIMIT_NOFILE, &usual);
    Restart();
    EXPECT_EQ(Sync("phone", 0)["userData"]["maxLevel"], 5);
}

TEST_F(BuiltInBackendTest, BackendContentHasNoMistakes) {
    EXPECT_EQ(Services::BackendContent::FindMistakes(), std::vector<std::string>());
    const auto& content = Services::BackendContent::Get();
    for (auto& gift : content.gifts) EXPECT_NE(Translate(gift.descriptionLocTag), gift.descriptionLocTag);
    for (auto& notification : content.localNotifications.notifications) {
        EXPECT_NE(Translate(notification.locTextTitleId), notification.locTextTitleId);
        EXPECT_NE(Translate(notification.locTextMessageId), notification.locTextMessageId);
    }
}

}  // namespace Corvex
