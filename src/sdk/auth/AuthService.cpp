#include "sdk/auth/AuthService.h"

#include <fmt/chrono.h>
#include <openssl/hmac.h>

#include "engine/core/Encoding.h"
#include "sdk/auth/AuthHttpService.h"
#include "sdk/auth/AuthReporter.h"
#include "sdk/common/extensions/Collections.h"
#include "sdk/common/http/QueuedHttpService.h"
#include "sdk/common/http/RetryHttpService.h"
#include "sdk/common/injection/ServiceInjector.h"
#include "sdk/orbix/OrbixService.h"

namespace Vantor::AuthSdk {
namespace {

using namespace CommonSdk;
using Engine::Json;

const Logger& log = LoggerManager::GetLogger("Vantor.AuthSdk.AuthService");
const VantorBuildInfo info("Vantor.AuthSdk", "4.10.1", 1748361584957);

class AuthInjector : public ConfigurableServiceInjector<AuthService, AuthSettings> {
public:
    explicit AuthInjector(std::shared_ptr<AuthSettings> settings)
        : ConfigurableServiceInjector(std::move(settings), [this] { return MakeService(); }) {}

protected:
    // Creates the service that logs the player in. Two others need to know who the player is: analytics, which adds their id to all
    // events, and the common context, which contains facts for all SDKs of the publisher.
    void PostInit() override {
        const auto setPlayer = [context = *services->commonContext](const PlayerInfoPointer& player) {
            AuthReporter::Identify(player);   // tells analytics
            context->SetFact(CommonContextKey::PlayerId, player ? Json(player->playerId) : Json());
        };
        AuthService& auth = **service;   // `service` creates the service when it is first used
        // While nobody is logged in, GetPlayerInfo() returns the player who was logged in last. Most likely, they log in again. So
        // events before that are reported with their id.
        AuthReporter::Identify(auth.GetPlayerInfo());
        auth.onAuthenticated.Add(setPlayer);
        auth.onUnauthenticated.Add([setPlayer, &auth] { setPlayer(auth.GetPlayerInfo()); });
    }

private:
    // Creates the service with the settings of the game, and with the parts that all SDKs share.
    std::shared_ptr<AuthService> MakeService() const {
        return AuthService::Create({
            .endpoint = serviceSettings->GetServiceEndpoint(),
            .httpService = *services->httpService,
            .executor = *services->executor,
            .timeFunctions = *services->timeFunctions,
            .appBehavior = *services->commonAppBehavior,
            .networkState = *services->networkState,
            .folder = services->settings->applicationDataPath / "Vantor.AuthSdk",
            .getDeviceId = [] { return OrbixSdk::OrbixService::GetService().GetOrbix(); },   // the device's id
            .sharedSecret = Engine::FromBase64(serviceSettings->sharedSecret),
            .analytics = std::make_shared<AuthReporter>(),
            .prefs = serviceSettings->prefs,
        });
    }
};

// Returns the signature of an id as 64 upper-case hexadecimal digits.
std::string Sign(const std::string& id, const std::string& secret) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    HMAC(EVP_sha256(), secret.data(), static_cast<int>(secret.size()),
         reinterpret_cast<const unsigned char*>(id.data()), id.size(), digest.data(), &size);
    return fmt::format("{:02X}", fmt::join(digest.begin(), digest.begin() + size, ""));
}

// Logs only the status of a response, because its body can contain tokens.
void LogOutcome(const char* operation, int status) {
    log.Debug([&] {
        if (status == 200) return fmt::format("{} succeeded.", operation);
        if (status == 400) return fmt::format("{} failed, invalid credentials.", operation);
        return fmt::format("{} failed with HTTP status {}.", operation, status);
    }, LogPlace(/*method=*/operation));   // the log names this method instead of LogOutcome()
}

[[noreturn]] void ThrowStatusError(const HttpResponse<>& response, const char* what = "auth") {
    throw HttpServiceException(
        fmt::format("The {} request returned status code {}: {}", what, response.statusCode, response.GetBytes()));
}

std::shared_ptr<IHttpService> WithRetries(const AuthService::Parts& parts, std::shared_ptr<IHttpService> service) {
    return std::make_shared<RetryHttpService>(std::move(service), parts.executor, parts.prefs.maxAttempts,
                                              parts.prefs.retryDelay, true);
}

struct AccountMappings {
    std::vector<AuthService::AccountMapping> accountMappings;
};

struct PlayerMappings {
    struct Player {
        std::string playerId;
        std::vector<std::string> guestAccountIds, facebookAccountIds, appleAccountIds, googlePlayAccountIds,
            cognitoAccountIds, playFabAccountIds, googleSignInIds, orbixs, appleGameCenterIds;
    };
    std::vector<Player> playerMappings;
};

// Converts a player from the format of the server's response.
PlayerInfo ToPlayerInfo(const PlayerMappings::Player& player) {
    return {.playerId = player.playerId,
            .accountIds = {{AccountType::Guest, player.guestAccountIds},
                           {AccountType::Facebook, player.facebookAccountIds},
                           {AccountType::Apple, player.appleAccountIds},
                           {AccountType::GooglePlay, player.googlePlayAccountIds},
                           {AccountType::Cognito, player.cognitoAccountIds},
                           {AccountType::PlayFab, player.playFabAccountIds},
                           {AccountType::GoogleSignIn, player.googleSignInIds},
                           {AccountType::AppleGameCenter, player.appleGameCenterIds}},
            .orbixs = player.orbixs};   // the ids of the player's devices
}

// Returns a future of one list with the items of all lists. `lists` contains at least one list.
template <class Item>
IFuture<std::vector<Item>> Join(const std::vector<IFuture<std::vector<Item>>>& lists) {
    using Items = std::vector<Item>;
    const auto append = [](const Items& first, const Items& second) {
        Items both = first;
        both.insert(both.end(), second.begin(), second.end());
        return both;
    };
    IFuture<Items> joined = lists[0];
    for (std::size_t i = 1; i < lists.size(); ++i) joined = ExecutorExtensions::Fold(joined, lists[i], append);
    return joined;
}

// Asks the server for the accounts or players with certain ids. `Reply` is the type of the server's response, and `getItems` takes
// the results out of it. If there are more than `maxIdsPerRequest` ids, this sends several requests.
template <class Reply, class Item>
IFuture<std::vector<Item>> Lookup(JsonHttpService& http, IExecutor& executor, const Uri& address,
                                  const std::vector<std::string>& ids, const char* nameInErrors, int maxIdsPerRequest,
                                  std::function<std::vector<Item>(const Reply&)> getItems) {
    using Items = std::vector<Item>;
    if (ids.empty()) {
        return ExecutorExtensions::FailedFuture<Items>(
            executor, std::make_exception_ptr(std::invalid_argument(std::string("Must supply at least one ") + nameInErrors)));
    }
    const auto readResponse = [getItems](const HttpResponse<Reply>& response) {
        if (response.statusCode != 200) ThrowStatusError(response, "player mappings");
        return getItems(response.body.value_or(Reply()));
    };
    std::vector<IFuture<Items>> results;
    for (auto& chunk : Partition(ids, maxIdsPerRequest)) {
        Uri uri = address;
        for (auto& id : chunk) uri = uri.AddQueryParam("ids", id);
        const HttpRequest<> request{.uri = uri, .isLoggingDisabled = true};   // keeps the players' ids out of the log
        results.push_back(http.Request<Reply>(request).Then(readResponse));
    }
    return Join(results);
}

}  // namespace

struct AuthService::TokenReply {
    std::string accessToken, refreshToken, result, conflictingPlayer;
};

// A token that calls `onExpiring` shortly before it expires.
struct AuthService::AuthToken {
    // Tokens prove to the server who the player is, and are only valid for some time. `onExpiring` is called a few minutes before
    // that time ends (`tokenRefreshOffset`), so that the game can get a new token.
    AuthToken(const std::string& token, const Parts& parts, std::function<void()> onExpiring) : jwt(token) {
        const std::int64_t millisecondsLeft = jwt.GetExpiration() - parts.timeFunctions->GetCurrentTimeMillis();
        const std::int64_t delay = millisecondsLeft - parts.prefs.tokenRefreshOffset.count();
        // With less time left than that, `onExpiring` isn't called. AuthHttpService gets a new access token when the server rejects
        // the old one.
        if (delay > 0) timer = parts.executor->Execute(delay, std::move(onExpiring));
        log.Debug([&] {
            const std::chrono::sys_time<std::chrono::milliseconds> end{std::chrono::milliseconds(jwt.GetExpiration())};
            return fmt::format("The token ends at {:%F %T} UTC.", fmt::gmtime(end));
        }, "AuthToken");
    }
    ~AuthToken() {
        if (timer) timer.Cancel();
    }
    bool IsExpired(const ITimeFunctions& time) const { return jwt.GetExpiration() < time.GetCurrentTimeMillis(); }

    const JwtPayload jwt;
    IFuture<> timer;
};

void AuthService::Init(std::shared_ptr<AuthSettings> settings) {
    ScopedService::Init<AuthService>([&] { return std::make_shared<AuthInjector>(settings); });
}
AuthService& AuthService::GetService() { return ScopedService::Get<AuthService>(); }

std::shared_ptr<AuthService> AuthService::Create(const Parts& parts) {
    const std::shared_ptr<AuthService> service(new AuthService(parts));
    service->Start();
    return service;
}

AuthService::AuthService(const Parts& parts)
    : parts(parts), persister(parts.folder), loginHttpService(WithRetries(parts, parts.httpService)),
      loginNoRetryHttpService(parts.httpService) {}

// This class logs the player in. Prepares the services that send requests in the name of the player, and listens to everything that
// can make a new login necessary or possible.
void AuthService::Start() {
    const std::weak_ptr weak = weak_from_this();
    authHttpService = std::make_shared<AuthHttpService>(parts.httpService, weak, parts.prefs.httpServiceQueue);
    // For changes to the player's accounts. If the network fails, these requests are sent again.
    linkHttpService = std::make_unique<JsonHttpService>(WithRetries(parts, authHttpService));
    // For questions about other players. There can be many, so only a few of these requests are sent at the same time.
    queryHttpService = std::make_unique<JsonHttpService>(
        std::make_shared<QueuedHttpService>(authHttpService, parts.prefs.queryParallelRequests));

    resumeSubscription = parts.appBehavior->onResume.Add([weak] {
        if (const auto self = weak.lock()) self->Resume();
    });
    networkSubscription = parts.networkState->onNetworkStateChange.Add([weak](bool isOnline) {
        if (const auto self = weak.lock(); self && isOnline) self->ResumeOnline();
    });
    onAuthenticated.Add([this](const PlayerInfoPointer& player) { LinkDevice(player); });
}

AuthService::~AuthService() {
    parts.appBehavior->onResume.Remove(resumeSubscription);
    parts.networkState->onNetworkStateChange.Remove(networkSubscription);
}

HttpRequest<Json> AuthService::MakeRequest(std::vector<std::string> path, const Json& body, Timeout timeout) const {
    Uri uri = parts.endpoint;
    for (auto& part : path) uri = uri.AddPathPart(part);
    return {.method = HttpRequestMethod::POST, .uri = uri, .body = body, .timeout = timeout, .isLoggingDisabled = true};
}

// Creates a request about an account of the player. `action` says what to do with the account: "login", "link" or "unlink".
HttpRequest<Json> AuthService::MakeAccountRequest(const AuthCredentials& credentials, const char* action, Timeout timeout) const {
    std::vector<std::string> path = credentials.path;   // the type of the account, for example "guest"
    path.insert(path.begin(), "auth");
    path.push_back(action);
    return MakeRequest(path, credentials.proof, timeout.value_or(parts.prefs.timeout.count()));
}

// Players can log in with an account, for example of Facebook, which then proves who they are. They can also log in as guests, or
// by their device. Then they only have an id. As a proof, this function signs the id with a secret of the game, and adds both to
// the credentials.
void AuthService::SignGuestOrDevice(AuthCredentials& credentials) const {
    const bool isDevice = !credentials.type;   // all other accounts have a type
    const bool isGuest = credentials.type == AccountType::Guest;
    if (!isDevice && !isGuest) return;
    const std::string id = isDevice ? parts.getDeviceId() : GetGuestId(parts.folder);
    credentials.proof = {{"deviceId", id}, {"credential", Sign(id, parts.sharedSecret)}};
}

// Logs the player in with an account. If the server accepts the credentials, it returns two tokens. The access token proves in
// later requests who the player is. The refresh token is used to get a new access token when the old one expires.
IFuture<LoginResult> AuthService::Login(AuthCredentials credentials, bool retry, Timeout timeout) {
    SignGuestOrDevice(credentials);   // other accounts already have a proof that they belong to the player
    log.Debug([&] { return "Login attempt with " + credentials.Describe(); });
    const auto request = MakeAccountRequest(credentials, "login", timeout);
    const auto readResponse = [self = shared_from_this(), type = credentials.type](const HttpResponse<TokenReply>& response) {
        LogOutcome("Login", response.statusCode);
        if (response.statusCode == 400) return LoginResult{LoginResultStatus::InvalidCredentials};
        if (response.statusCode != 200) ThrowStatusError(response);
        if (!response.body || response.body->accessToken.empty()) {
            throw HttpServiceException("The auth request returned no access token.");
        }
        self->SetAccessToken(response.body->accessToken);
        self->SetRefreshToken(response.body->refreshToken);
        // Devices have no account type, and aren't reported.
        if (type) self->parts.analytics->SendLogin(self->GetPlayerId(), *type, LoginResultStatus::Success);
        return LoginResult{LoginResultStatus::Success, self->GetAuthenticatedPlayer()};
    };
    // With `retry`, the request is sent again if the network fails.
    JsonHttpService& service = retry ? loginHttpService : loginNoRetryHttpService;
    return service.Request<TokenReply>(request).Then(readResponse);
}

// Adds another account, or this device, to the player who is logged in. If it already belongs to another player, the server only
// moves it if `force` is true.
IFuture<LinkResult> AuthService::Link(AuthCredentials credentials, bool force, Timeout timeout) {
    SignGuestOrDevice(credentials);   // other accounts already have a proof that they belong to the player
    log.Debug([&] { return "Link attempt with " + credentials.Describe(); });
    credentials.proof["force"] = force;
    const auto request = MakeAccountRequest(credentials, "link", timeout);
    const auto takeResponse = [self = shared_from_this(), type = credentials.type,
                               force](const HttpResponse<TokenReply>& response) {
        const LinkResult result = self->TakeLinkResponse(response);
        // Devices have no account type, and aren't reported.
        if (type) self->parts.analytics->SendLink(self->GetPlayerId(), *type, result.status, force);
        return result;
    };
    return linkHttpService->Request<TokenReply>(request).Then(takeResponse);
}

// Handles the server's response to a request that adds an account to the player. If that has worked, the response contains a new
// access token, because these tokens list the player's accounts.
LinkResult AuthService::TakeLinkResponse(const HttpResponse<TokenReply>& response) {
    LogOutcome("Link", response.statusCode);
    if (response.statusCode == 400) return {.status = LinkResultStatus::InvalidCredentials};
    if (response.statusCode != 200) ThrowStatusError(response);
    const TokenReply reply = response.body.value_or(TokenReply());
    LinkResult result{.status = LinkResultStatus::Success, .conflictingPlayerId = reply.conflictingPlayer};
    if (reply.result == "ACCOUNT_LINKED_TO_ANOTHER_PLAYER") result.status = LinkResultStatus::AccountLinkedToAnotherPlayer;
    if (reply.result == "InvalidCredentials") result.status = LinkResultStatus::InvalidCredentials;
    if (!reply.accessToken.empty()) result.playerInfo = SetAccessToken(reply.accessToken);
    if (result.playerInfo) onLinked(result.playerInfo);
    return result;
}

// Sends a request that removes an account from the player, and passes the result to `report`. The server refuses to remove the
// player's last account, and then responds with the HTTP status `statusIfLastAccount`.
template <class Report>
IFuture<UnlinkResult> AuthService::Unlink(const HttpRequest<Json>& request, std::optional<int> statusIfLastAccount, Report report) {
    const auto takeResponse = [self = shared_from_this(), statusIfLastAccount, report](const HttpResponse<TokenReply>& response) {
        const bool isLastAccount = response.statusCode == statusIfLastAccount;
        const UnlinkResult result = self->TakeUnlinkResponse(response, isLastAccount);
        report(result.status);
        return result;
    };
    return linkHttpService->Request<TokenReply>(request).Then(takeResponse);
}

// Handles the server's response to a request that removes an account from the player. If that has worked, the response contains a
// new access token, because these tokens list the player's accounts. If `isLastAccount` is true, the server has refused to remove
// the account, because the player has no other one.
UnlinkResult AuthService::TakeUnlinkResponse(const HttpResponse<TokenReply>& response, bool isLastAccount) {
    if (isLastAccount) {
        log.Debug("Unlink failed, last account cannot be unlinked.", "Unlink");
        return {.status = UnlinkResultStatus::LastAccount};
    }
    LogOutcome("Unlink", response.statusCode);
    if (response.statusCode == 400) return {.status = UnlinkResultStatus::InvalidCredentials};
    if (response.statusCode != 200) ThrowStatusError(response);
    UnlinkResult result{.status = UnlinkResultStatus::Success};
    const std::string token = response.body ? response.body->accessToken : "";
    if (!token.empty()) result.playerInfo = SetAccessToken(token);
    if (result.playerInfo) onUnlinked(result.playerInfo);
    return result;
}

// Removes an account from the player, so that they can't log in with it any more. `credentials` prove that the account is theirs.
IFuture<UnlinkResult> AuthService::Unlink(AuthCredentials credentials, Timeout timeout) {
    SignGuestOrDevice(credentials);   // other accounts already have a proof that they belong to the player
    log.Debug([&] { return "Unlink attempt with " + credentials.Describe(); });
    const auto report = [self = shared_from_this(), type = credentials.type](UnlinkResultStatus result) {
        // Devices have no account type, and aren't reported.
        if (type) self->parts.analytics->SendUnlink(self->GetPlayerId(), *type, result);
    };
    return Unlink(MakeAccountRequest(credentials, "unlink", timeout), /*statusIfLastAccount=*/409, report);
}

// Removes an account from the player, so that they can't log in with it any more. `identity` only names the account: unlike
// Unlink(), this needs no proof that the account is theirs.
IFuture<UnlinkResult> AuthService::UnlinkId(const AuthIdentity& identity, Timeout timeout) {
    log.Debug([&] { return "Unlink attempt with an id of " + GetPath(identity.type); });
    std::vector<std::string> path = {"auth", GetPath(identity.type), "unlinkId"};
    // There are "classic" and "limited" logins with Facebook. Both are removed as "classic" ones.
    if (identity.type == AccountType::Facebook) path = {"auth", "facebook", "classic", "unlinkId"};
    const auto report = [self = shared_from_this(), type = identity.type](UnlinkResultStatus result) {
        self->parts.analytics->SendUnlink(self->GetPlayerId(), type, result);
    };
    const Json body = {{"accountId", identity.accountId}};
    const auto request = MakeRequest(path, body, timeout.value_or(parts.prefs.timeout.count()));
    const std::optional<int> statusIfLastAccount;   // empty: for this request, the server has no special status for that
    return Unlink(request, statusIfLastAccount, report);
}

void AuthService::Logout() {
    SetRefreshToken("");
    SetAccessToken("");
    persister.Clear();
}

// Adds this device to the player's account, so that the services know whose device it is. The publisher calls the id of a device
// "ORBIX".
void AuthService::LinkDevice(const PlayerInfoPointer& player) {
    const std::string deviceId = parts.getDeviceId();
    if (!player || deviceId.empty()) return;
    const bool isLinked = std::ranges::find(player->orbixs, deviceId) != player->orbixs.end();
    if (isLinked) return;
    log.Debug("Linking ORBIX");
    const auto link = Link(AuthCredentials::Device(), /*force=*/true);   // even if it belongs to another player until now
    link.Then([](const LinkResult& result) { log.Debug("ORBIX Link Result: " + Engine::ToName(result.status), "LinkOrbix"); });
    link.Catch([](std::exception_ptr error) { log.Info("Error linking ORBIX " + GetMessage(error), "LinkOrbix"); });
}

PlayerInfoPointer AuthService::GetAuthenticatedPlayer() const {
    const bool isThere = playerInfoFuture && playerInfoFuture.IsDone() && !playerInfoFuture.GetException();
    return isThere ? playerInfoFuture.GetValue() : nullptr;
}

PlayerInfoPointer AuthService::GetPlayerInfo() {
    if (auto player = GetAuthenticatedPlayer()) return player;
    const auto& stored = persister.Load();
    return stored ? std::make_shared<const PlayerInfo>(stored->GetPlayer(/*isAuthenticated=*/false)) : nullptr;
}

std::string AuthService::GetPlayerId() {
    const auto player = GetPlayerInfo();
    return player ? player->playerId : "";
}

// An access token proves to the server who the player is. This takes over the token that the server has sent after a login, or to
// replace an old one. An empty token logs the player out. Returns the current player, or null if nobody is logged in.
PlayerInfoPointer AuthService::SetAccessToken(const std::string& token) {
    // All requests that need a login wait for `playerInfoFuture`. The functions below complete it, or let it fail.
    if (!playerInfoFuture) CreatePlayerFuture();
    if (token.empty()) {
        DropAccessToken();
    } else {
        UseAccessToken(token);
    }
    onAccessTokenUpdated(token);
    return GetAuthenticatedPlayer();
}

// Lets all requests from now on wait for the next login.
void AuthService::CreatePlayerFuture() { playerInfoFuture = parts.executor->CreateSettableFuture<PlayerInfoPointer>(); }

// Called when the server has sent an access token, which proves in later requests who the player is. Logs in the player whom the
// token names. If they are logged in already, this only replaces their old token.
void AuthService::UseAccessToken(const std::string& token) {
    const auto previousPlayer = GetAuthenticatedPlayer();
    const auto renewToken = [weak = weak_from_this()] {
        if (const auto self = weak.lock()) self->Refresh();
    };
    accessToken = std::make_unique<AuthToken>(token, parts, /*onExpiring=*/renewToken);
    const auto player = std::make_shared<const PlayerInfo>(accessToken->jwt.GetPlayer(/*isAuthenticated=*/true));
    persister.Save(accessToken->jwt);   // until the first login after the next start, it tells who the player probably is
    log.Debug("Access Token set.");
    // All requests that need a login wait for `playerInfoFuture`. It can only be completed once, so later logins need a new one.
    if (playerInfoFuture.IsDone()) CreatePlayerFuture();
    const auto future = playerInfoFuture;   // a copy, because a callback can log out, which replaces the member
    future.SetValue(player);
    const bool isNewPlayer = !previousPlayer || previousPlayer->playerId != player->playerId;
    if (isNewPlayer) onAuthenticated(player);
}

// Forgets the access token, which proves to the server who the player is. This logs the player out.
void AuthService::DropAccessToken() {
    const bool wasLoggedIn = GetAuthenticatedPlayer() != nullptr;
    accessToken.reset();
    log.Debug("Access Token reset to null!");
    if (wasLoggedIn) {
        CreatePlayerFuture();   // from now on, requests that need a login wait for the next one
        onUnauthenticated();    // asks the game to log in again
    } else {   // nobody was logged in, so the game isn't asked to log in again
        FailWaitingRequests();   // also lets new requests fail until a login succeeds
    }
}

// Access tokens prove to the server who the player is, but soon expire. This sets the refresh token, with which the game gets new
// access tokens. An empty `token` means that there is no valid refresh token any more, so the player must log in again.
void AuthService::SetRefreshToken(const std::string& token) {
    if (token.empty()) {
        refreshToken.reset();
        log.Debug("Refresh Token reset to null!");
        return onRefreshExpired();   // asks the game to log in again
    }
    const auto announceEnd = [weak = weak_from_this()] {
        if (const auto self = weak.lock()) self->onRefreshExpiring();
    };
    refreshToken = std::make_unique<AuthToken>(token, parts, /*onExpiring=*/announceEnd);
}

// Everything that needs a logged-in player, for example a request to the server, first calls this function. The returned future
// completes when the player is logged in. `wait` says what happens if nobody is: the future either waits for a login, or fails at
// once. If `wait` is empty, a setting of the game decides.
IFuture<PlayerInfoPointer> AuthService::Authenticated(std::optional<bool> wait) {
    const bool isFirstCall = !playerInfoFuture;
    if (isFirstCall) {
        CreatePlayerFuture();   // sets `playerInfoFuture`, which completes with the next login
        onUnauthenticated();    // asks the game to log in
    }
    const bool mayWait = wait.value_or(parts.prefs.httpServiceQueue);
    if (mayWait || playerInfoFuture.IsDone()) return playerInfoFuture;
    const auto error = std::make_exception_ptr(HttpServiceUnauthorizedException());
    return ExecutorExtensions::FailedFuture<PlayerInfoPointer>(*parts.executor, error);
}

void AuthService::FailWaitingRequests() {
    if (playerInfoFuture) playerInfoFuture.SetException(std::make_exception_ptr(HttpServiceUnauthorizedException()));
}

IFuture<std::string> AuthService::GetCurrentToken() {
    if (accessToken) return ExecutorExtensions::CompletedFuture(*parts.executor, accessToken->jwt.GetToken());
    if (refreshToken) return Refresh();
    throw HttpServiceUnauthorizedException();
}

// Access tokens prove to the server who the player is, and are only valid for some time. This requests a new one. It is called when
// the old one is about to expire, or was rejected. The request contains the refresh token, which the game got at the login for this
// purpose.
IFuture<std::string> AuthService::Refresh() {
    if (refreshRequest) return refreshRequest;   // a request is already in progress
    if (!refreshToken) {
        log.Warn("Refresh token expired. Please re-authenticate using the OnRefreshExpired event.");
        throw HttpServiceUnauthorizedException();   // only callbacks of futures and timers call this, and their future fails
    }
    log.Debug("Refresh attempt");
    const auto request = MakeRequest({"auth", "refresh"}, {{"refreshToken", refreshToken->jwt.GetToken()}}, /*timeout=*/{});
    const auto endRequest = [self = shared_from_this()] { self->refreshRequest = {}; };
    const auto takeResponse = [self = shared_from_this()](const HttpResponse<TokenReply>& response) {
        return self->TakeRefreshResponse(response);
    };
    const auto response = loginHttpService.Request<TokenReply>(request);
    const auto future = ExecutorExtensions::OnComplete(response, endRequest).Then(takeResponse);
    if (!future.IsDone()) refreshRequest = future;   // if it is done, endRequest() was called before this line
    return future;
}

// Handles the server's response to a request for a new access token, which proves who the player is. Returns the new token.
std::string AuthService::TakeRefreshResponse(const HttpResponse<TokenReply>& response) {
    const bool isRefused = response.statusCode == 400 || response.statusCode == 401;
    LogOutcome("Refresh", isRefused ? 400 : response.statusCode);   // for 400, the log says "invalid credentials"
    if (isRefused) {
        SetRefreshToken("");   // the server doesn't accept it any more, so the player must log in again
        throw HttpServiceUnauthorizedException();
    }
    if (response.statusCode != 200 || !response.body || response.body->accessToken.empty()) ThrowStatusError(response);
    SetAccessToken(response.body->accessToken);
    return response.body->accessToken;
}

// Runs when the player returns to the game. If a token has expired while they were away, this logs the player out. That asks the
// game to log them in again, and the new login replaces both tokens.
void AuthService::Resume() {
    const auto isExpired = [this](const auto& token) { return token && token->IsExpired(*parts.timeFunctions); };
    const bool isRefreshTokenExpired = isExpired(refreshToken);
    if (isRefreshTokenExpired || isExpired(accessToken)) SetAccessToken("");
    if (isRefreshTokenExpired) SetRefreshToken("");
}

// Runs when the phone has a network again. Lets the game log the player in if something needs that.
void AuthService::ResumeOnline() {
    if (!playerInfoFuture) return;   // the first request that needs a login creates this future, so there was none yet
    if (!GetAuthenticatedPlayer()) onResumeOnline();
}

// Finds out to which players some accounts belong. `ids` are the ids of the accounts.
IFuture<std::vector<AuthService::AccountMapping>> AuthService::LookupAccounts(AccountType type,
                                                                              const std::vector<std::string>& ids) {
    const Uri address = parts.endpoint.AddPathPart("auth").AddPathPart(GetPath(type)).AddPathPart("accountMapping");
    const auto getMappings = [](const AccountMappings& reply) { return reply.accountMappings; };
    return Lookup<AccountMappings, AccountMapping>(*queryHttpService, *parts.executor, address, ids, /*nameInErrors=*/"id",
                                                   /*maxIdsPerRequest=*/parts.prefs.queryPartitionSize, getMappings);
}

// Returns the accounts and devices of some players.
IFuture<std::vector<PlayerInfo>> AuthService::LookupPlayers(const std::vector<std::string>& playerIds) {
    const Uri address = parts.endpoint.AddPathPart("auth").AddPathPart("player").AddPathPart("mapping");
    const auto getPlayers = [](const PlayerMappings& reply) {
        std::vector<PlayerInfo> players;
        std::ranges::transform(reply.playerMappings, std::back_inserter(players), ToPlayerInfo);
        return players;
    };
    return Lookup<PlayerMappings, PlayerInfo>(*queryHttpService, *parts.executor, address, playerIds, /*nameInErrors=*/"playerId",
                                              /*maxIdsPerRequest=*/parts.prefs.queryPartitionSize, getPlayers);
}

IFuture<std::string> AuthService::LookupAccount(AccountType type, const std::string& id) {
    return LookupAccounts(type, {id}).Then([](const std::vector<AccountMapping>& found) {
        if (found.empty()) throw HttpServiceNotFoundException();
        return found.front().playerId;
    });
}

IFuture<PlayerInfo> AuthService::LookupPlayer(const std::string& playerId) {
    return LookupPlayers({playerId}).Then([](const std::vector<PlayerInfo>& found) {
        if (found.empty()) throw HttpServiceNotFoundException();
        return found.front();
    });
}

}  // namespace Vantor::AuthSdk
