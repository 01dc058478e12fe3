#include "sdk/auth/AuthService.h"

#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "engine/core/Encoding.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "sdk/Folder.h"
#include "sdk/http/Services.h"

using namespace std::chrono_literals;

namespace Vantor::AuthSdk {
namespace {

using namespace CommonSdk;
using Engine::Json;

// Tests an AuthService. The test answers its requests and moves the clock.
class AuthServiceTests : public testing::Test, protected Frames {
protected:
    AuthServiceTests() {
        Engine::Clock::Stop();
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        network->CheckOnline("auth.example.com");
        Start();
    }
    // Breaks a reference cycle: pending requests hold the service, which holds the server.
    ~AuthServiceTests() override { server->waiting.clear(); }

    void Start(bool queue = true) {
        AuthPrefs prefs;
        prefs.httpServiceQueue = queue;
        prefs.maxAttempts = 2;
        auth = AuthService::Create({.endpoint = "https://auth.example.com/v1", .httpService = server, .executor = executor,
                                    .timeFunctions = TimeFunctions::GetInstance(), .appBehavior = app,
                                    .networkState = network, .folder = folder.path / "auth",
                                    .getDeviceId = [this] { return orbix; }, .sharedSecret = "secret", .prefs = prefs});
        const auto note = [this](const char* what) { return [this, what](const auto&...) { events += what; }; };
        auth->onAuthenticated.Add(note("in "));
        auth->onUnauthenticated.Add(note("out "));
        auth->onRefreshExpired.Add(note("over "));
        auth->onResumeOnline.Add(note("online "));
        events.clear();
    }
    std::string TakeEvents() { return std::exchange(events, {}); }
    void Wait(double seconds) {
        Engine::Clock::Advance(seconds);
        Step();
    }

    static std::string MakeToken(const std::string& player, int minutes) {
        const std::int64_t end = Engine::Clock::GetUnixMilliseconds() / 1000 + minutes * 60;
        const Json claims = {{"sub", player}, {"exp", end}, {"guestIds", {"g"}}, {"orbixs", {"device"}}};
        return "e30." + Engine::ToBase64(claims.dump()) + ".c2ln";
    }
    std::string GetPath() const { return server->waiting.empty() ? "" : std::string(server->waiting[0].request.uri.GetPath()); }
    std::string GetBearer() const { return server->waiting.at(0).request.headers["Authorization"]; }
    void AnswerTokens(const std::string& access, const std::string& refresh = {}) {
        server->Answer(200, Json({{"accessToken", access}, {"refreshToken", refresh}}).dump());
    }
    void LogIn(const std::string& player = "ada", int minutes = 60) {
        auth->Login(AuthCredentials::Guest());
        EXPECT_EQ(GetPath(), "/v1/auth/guest/login");
        AnswerTokens(MakeToken(player, minutes), MakeToken(player, 600));
    }

    const Folder folder;
    std::string orbix = "device", events;
    const std::shared_ptr<ManualHttpService> server = std::make_shared<ManualHttpService>(executor);
    const std::shared_ptr<NetworkState> network = std::make_shared<NetworkState>(1, 10s, 60s);
    std::shared_ptr<AuthService> auth;
    const HttpRequest<> request{.uri = "https://service.example.com/a"};
};

TEST_F(AuthServiceTests, GuestKeepsTheSameCredentialsAfterARestart) {
    std::string credentials;
    for (int i = 0; i < 2; ++i) {
        Start();
        auth->Login(AuthCredentials::Guest());
        const auto& sent = server->waiting.at(0).request;
        EXPECT_TRUE(sent.isLoggingDisabled);
        if (i == 1) EXPECT_EQ(*sent.body.Get(), credentials);
        credentials = *sent.body.Get();
        server->Answer(400);
    }
    EXPECT_EQ(Json::parse(credentials)["credential"].get<std::string>().size(), 64);

    Engine::Files::Write(folder.path / "auth" / "guest-id", "");   // an empty file, as if the disk had been full
    auth->Login(AuthCredentials::Guest());
    EXPECT_NE(*server->waiting.at(0).request.body.Get(), credentials);
    EXPECT_GT(std::filesystem::file_size(folder.path / "auth" / "guest-id"), 0);

    const std::string idWithLineBreak = GetGuestId(folder.path / "auth") + '\n';
    Engine::Files::Write(folder.path / "auth" / "guest-id", idWithLineBreak);
    EXPECT_EQ(GetGuestId(folder.path / "auth"), idWithLineBreak);
}

TEST_F(AuthServiceTests, LoginResultDependsOnTheServersAnswer) {
    const std::string token = MakeToken("ada", 60);
    const struct {
        std::vector<std::pair<int, std::string>> answers;
        std::string outcome;
    } cases[] = {
        {{{400, ""}}, "refused"},
        {{{503, ""}, {503, "busy"}}, "The auth request returned status code 503: busy"},
        {{{401, "no"}}, "The auth request returned status code 401: no"},
        {{{200, "{}"}}, "The auth request returned no access token."},
        {{{200, R"({"accessToken": "nonsense"})"}}, "not a token"},
        {{{503, ""}, {200, Json({{"accessToken", token}}).dump()}}, "ada"},
    };
    for (auto& [answers, outcome] : cases) {
        const auto login = auth->Login(AuthCredentials::Guest());
        for (auto& [status, body] : answers) {
            server->Answer(status, body);
            Wait(1.1);
        }
        ASSERT_TRUE(login.IsDone()) << outcome;
        std::string found = login.GetException() ? GetMessage(login.GetException()) : "refused";
        if (!login.GetException() && login.GetValue().playerInfo) found = login.GetValue().playerInfo->playerId;
        EXPECT_EQ(found, outcome);
    }
}

TEST_F(AuthServiceTests, RequestsWaitForTheLoginAndRetryWithANewTokenAfter401) {
    const auto first = auth->GetHttpService()->Request(request), second = auth->GetHttpService()->Request(request);
    EXPECT_EQ(TakeEvents(), "out ");   // this event asks the game to log in
    EXPECT_TRUE(server->waiting.empty());
    LogIn();
    EXPECT_EQ(TakeEvents(), "in ");
    ASSERT_EQ(server->waiting.size(), 2);
    const std::string old = GetBearer();
    server->Answer(401);
    server->Answer(401);
    ASSERT_EQ(server->waiting.size(), 1);   // both requests wait for the same token refresh
    EXPECT_EQ(GetPath(), "/v1/auth/refresh");
    Wait(1);
    AnswerTokens(MakeToken("ada", 70));
    ASSERT_EQ(server->waiting.size(), 2);
    EXPECT_NE(GetBearer(), old);
    server->Answer(200, "a");
    server->Answer(404, "b");
    EXPECT_EQ(Describe(first) + Describe(second), "200 a404 b");
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(AuthServiceTests, PlayerMustLogInAgainIfTheTokenRefreshFails) {
    LogIn();
    TakeEvents();
    const auto sent = auth->GetHttpService()->Request(request);
    server->Answer(401);
    server->Answer(401);
    EXPECT_TRUE(IsError<HttpServiceUnauthorizedException>(sent.GetException()));
    EXPECT_EQ(TakeEvents(), "over out ");
    const auto waiting = auth->GetHttpService()->Request(request);
    EXPECT_TRUE(server->waiting.empty());
    network->NetworkFailed("auth.example.com");
    Wait(61);
    network->CheckOnline("auth.example.com");
    EXPECT_EQ(TakeEvents(), "online ");
    auth->FailWaitingRequests();
    EXPECT_TRUE(IsError<HttpServiceUnauthorizedException>(waiting.GetException()));
}

TEST_F(AuthServiceTests, TokensAreRefreshedBeforeTheyExpire) {
    LogIn("ada", 10);
    Wait(7 * 60 - 1);
    EXPECT_TRUE(server->waiting.empty());
    Wait(2);
    EXPECT_EQ(GetPath(), "/v1/auth/refresh");
    AnswerTokens(MakeToken("ada", 10));
    TakeEvents();
    app->Pause();
    Engine::Clock::Advance(11 * 3600);   // both tokens have expired
    app->Resume();
    EXPECT_EQ(TakeEvents(), "out over ");
}

TEST_F(AuthServiceTests, PlayerIsKnownButNotLoggedInAfterARestart) {
    LogIn();
    EXPECT_TRUE(auth->GetPlayerInfo()->isAuthenticated);
    Start(false);
    EXPECT_EQ(auth->GetPlayerInfo()->playerId, "ada");
    EXPECT_FALSE(auth->GetPlayerInfo()->isAuthenticated);
    EXPECT_TRUE(IsError<HttpServiceUnauthorizedException>(auth->GetHttpService()->Request(request).GetException()));
    const auto permissions = std::filesystem::status(folder.path / "auth").permissions();
    EXPECT_EQ(permissions & (std::filesystem::perms::group_all | std::filesystem::perms::others_all), std::filesystem::perms::none);

    auth->Logout();
    EXPECT_FALSE(auth->GetPlayerInfo());
    const std::string oddClaims = Engine::ToBase64(R"({"sub": "secret", "orbixs": 7})");
    const std::string deepClaims =
        Engine::ToBase64(R"({"sub": "secret", "more": )" + std::string(200'000, '[') + std::string(200'000, ']') + "}");
    for (const std::string& token :
         {std::string("damaged.secret.token"), "e30." + oddClaims + ".c2ln", "e30." + deepClaims + ".c2ln"}) {
        Engine::Files::Write(folder.path / "auth" / "token", token);
        const LogLines lines;
        Start();
        EXPECT_FALSE(auth->GetPlayerInfo());
        ASSERT_EQ(lines.size(), 1);
        EXPECT_EQ(lines[0].find("secret"), std::string::npos);
    }
}

TEST_F(AuthServiceTests, NewDeviceIsLinkedToThePlayerAfterTheLogin) {
    orbix = "new device";
    LogIn();
    ASSERT_EQ(GetPath(), "/v1/auth/orbix/link");
    const Json body = Json::parse(*server->waiting[0].request.body.Get());
    EXPECT_EQ(body["deviceId"], "new device");
    EXPECT_EQ(body["force"], true);
    server->Answer(503);   // the player stays logged in even if linking fails
    Wait(1.1);
    server->Answer(503);
    Wait(1.1);
    EXPECT_TRUE(auth->GetPlayerInfo()->isAuthenticated);
}

TEST_F(AuthServiceTests, AccountsAreLinkedAndUnlinked) {
    LogIn();
    const auto link = [&](int status, const std::string& body) {
        const auto result = auth->Link(AuthCredentials::GoogleSignIn("id"));
        EXPECT_EQ(GetPath(), "/v1/auth/googleSignIn/link");
        server->Answer(status, body);
        return result.GetValue();
    };
    EXPECT_EQ(link(200, "{}").status, LinkResultStatus::Success);
    EXPECT_EQ(link(400, "").status, LinkResultStatus::InvalidCredentials);
    const auto conflict = link(200, R"({"result": "ACCOUNT_LINKED_TO_ANOTHER_PLAYER", "conflictingPlayer": "bea"})");
    EXPECT_EQ(conflict.status, LinkResultStatus::AccountLinkedToAnotherPlayer);
    EXPECT_EQ(conflict.conflictingPlayerId, "bea");

    const auto last = auth->Unlink(AuthCredentials::Guest());
    server->Answer(409);
    EXPECT_EQ(last.GetValue().status, UnlinkResultStatus::LastAccount);
    const auto byId = auth->UnlinkId({AccountType::Facebook, "7"});
    EXPECT_EQ(GetPath(), "/v1/auth/facebook/classic/unlinkId");
    server->Answer(409, "no");
    EXPECT_EQ(GetMessage(byId.GetException()), "The auth request returned status code 409: no");
}

TEST_F(AuthServiceTests, LongIdListsAreSplitIntoSeveralRequests) {
    LogIn();
    const auto found = auth->LookupAccounts(AccountType::GooglePlay, std::vector<std::string>(60, "a&b"));
    ASSERT_EQ(server->waiting.size(), 2);
    EXPECT_EQ(server->waiting[0].request.uri.GetText().find("accountMapping?ids=a%26b&ids="),
              std::string("https://auth.example.com/v1/auth/googlePlay/").size());
    for (const char* player : {"1", "2", "3"}) {
        server->Answer(200, Json({{"accountMappings", {{{"playerId", player}, {"accountId", "a"}}}}}).dump());
    }
    std::string players;
    for (auto& mapping : found.GetValue()) players += mapping.playerId;
    EXPECT_EQ(players, "123");
    EXPECT_TRUE(auth->LookupPlayers({}).GetException());
}

TEST_F(AuthServiceTests, LookupOfAnUnknownPlayerFails) {
    LogIn();
    const auto known = auth->LookupAccount(AccountType::GooglePlay, "a");
    server->Answer(200, R"({"accountMappings": [{"playerId": "bea", "accountId": "a"}]})");
    EXPECT_EQ(known.GetValue(), "bea");
    const auto unknown = auth->LookupPlayer("nobody");
    server->Answer(200, R"({"playerMappings": []})");
    EXPECT_EQ(GetMessage(unknown.GetException()), "Not found");
}

}  // namespace
}  // namespace Vantor::AuthSdk
