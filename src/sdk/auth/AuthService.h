#pragma once

#include "engine/core/Event.h"
#include "sdk/auth/AuthRecords.h"
#include "sdk/auth/AuthSettings.h"
#include "sdk/auth/Jwt.h"
#include "sdk/common/executor/ICommonAppBehavior.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/JsonHttpService.h"
#include "sdk/common/platform/NetworkState.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::AuthSdk {

// Receives the results of logins, and of linking and unlinking accounts. This base class ignores them.
class IAnalyticsReporter {
public:
    virtual ~IAnalyticsReporter() = default;

    virtual void SendLogin(const std::string& playerId, AccountType type, LoginResultStatus result) {}
    virtual void SendLink(const std::string& playerId, AccountType type, LinkResultStatus result, bool force) {}
    virtual void SendUnlink(const std::string& playerId, AccountType type, UnlinkResultStatus result) {}
};

// Logs the player in, with an account or at least as a guest. The service returns two tokens: the access token is sent
// with requests to other services, and the refresh token is used to get a new access token when the old one expires.
//
// Requests through GetHttpService() contain the access token. If nobody is logged in, these requests fail, or wait for
// a login if AuthPrefs::httpServiceQueue is set.
class AuthService : public std::enable_shared_from_this<AuthService> {
public:
    struct Parts {
        CommonSdk::Uri endpoint;
        std::shared_ptr<CommonSdk::IHttpService> httpService;
        std::shared_ptr<CommonSdk::IExecutor> executor;
        std::shared_ptr<const CommonSdk::ITimeFunctions> timeFunctions;
        std::shared_ptr<CommonSdk::ICommonAppBehavior> appBehavior;
        std::shared_ptr<CommonSdk::INetworkState> networkState;
        std::filesystem::path folder;                 // contains the token and the guest's id
        std::function<std::string()> getDeviceId;     // returns the device's id
        std::string sharedSecret;                     // raw bytes, not Base64
        std::shared_ptr<IAnalyticsReporter> analytics = std::make_shared<IAnalyticsReporter>();
        AuthPrefs prefs;
    };

    static void Init(std::shared_ptr<AuthSettings> settings);   // does nothing if already initialized
    static AuthService& GetService();                           // throws if Init() wasn't called

    static std::shared_ptr<AuthService> Create(const Parts& parts);
    ~AuthService();

    // The timeout of a request in milliseconds. If it is empty, AuthPrefs::timeout applies.
    using Timeout = std::optional<int>;
    CommonSdk::IFuture<LoginResult> Login(AuthCredentials credentials, bool retry = true, Timeout timeout = {});
    CommonSdk::IFuture<LinkResult> Link(AuthCredentials credentials, bool force = false, Timeout timeout = {});
    CommonSdk::IFuture<UnlinkResult> Unlink(AuthCredentials credentials, Timeout timeout = {});
    CommonSdk::IFuture<UnlinkResult> UnlinkId(const AuthIdentity& identity, Timeout timeout = {});
    void Logout();

    // Returns a future that completes when a player is logged in. If `wait` is false and nobody is logged in, the
    // future fails at once. The default for `wait` is AuthPrefs::httpServiceQueue.
    CommonSdk::IFuture<PlayerInfoPointer> Authenticated(std::optional<bool> wait = {});
    void FailWaitingRequests();                                 // fails all futures that wait for a login
    PlayerInfoPointer GetPlayerInfo();                          // if nobody is logged in: the player of the last session, or null
    const std::shared_ptr<CommonSdk::IHttpService>& GetHttpService() const { return authHttpService; }

    struct AccountMapping {
        std::string playerId, accountId;
    };
    CommonSdk::IFuture<std::vector<AccountMapping>> LookupAccounts(AccountType type, const std::vector<std::string>& ids);
    CommonSdk::IFuture<std::vector<PlayerInfo>> LookupPlayers(const std::vector<std::string>& playerIds);
    // These functions look up a single account or player. If it doesn't exist, they fail with an HttpServiceNotFoundException.
    CommonSdk::IFuture<std::string> LookupAccount(AccountType type, const std::string& id);   // returns the player id
    CommonSdk::IFuture<PlayerInfo> LookupPlayer(const std::string& playerId);

    Engine::Event<const PlayerInfoPointer&> onAuthenticated;    // a player has logged in; not raised if their token is only renewed
    Engine::Event<> onUnauthenticated;                          // the game should log in now
    Engine::Event<const PlayerInfoPointer&> onLinked, onUnlinked;
    Engine::Event<> onRefreshExpiring, onRefreshExpired;
    Engine::Event<const std::string&> onAccessTokenUpdated;     // empty if the token was dropped
    Engine::Event<> onResumeOnline;                             // the network is back, but nobody is logged in

private:
    friend class AuthHttpService;
    struct AuthToken;
    struct TokenReply;

    explicit AuthService(const Parts& parts);
    void Start();

    void SignGuestOrDevice(AuthCredentials& credentials) const;
    CommonSdk::HttpRequest<Engine::Json> MakeRequest(std::vector<std::string> path, const Engine::Json& body,
                                                     Timeout timeout) const;
    CommonSdk::HttpRequest<Engine::Json> MakeAccountRequest(const AuthCredentials& credentials, const char* action,
                                                            Timeout timeout) const;
    LinkResult TakeLinkResponse(const CommonSdk::HttpResponse<TokenReply>& response);
    UnlinkResult TakeUnlinkResponse(const CommonSdk::HttpResponse<TokenReply>& response, bool isLastAccount);
    template <class Report>
    CommonSdk::IFuture<UnlinkResult> Unlink(const CommonSdk::HttpRequest<Engine::Json>& request,
                                            std::optional<int> statusIfLastAccount, Report report);
    void LinkDevice(const PlayerInfoPointer& player);

    PlayerInfoPointer SetAccessToken(const std::string& token);   // an empty token logs the player out
    void UseAccessToken(const std::string& token);
    void DropAccessToken();
    void CreatePlayerFuture();
    void SetRefreshToken(const std::string& token);
    CommonSdk::IFuture<std::string> GetCurrentToken();
    CommonSdk::IFuture<std::string> Refresh();
    std::string TakeRefreshResponse(const CommonSdk::HttpResponse<TokenReply>& response);
    PlayerInfoPointer GetAuthenticatedPlayer() const;
    std::string GetPlayerId();
    void Resume();
    void ResumeOnline();

    const Parts parts;
    JwtPayloadPersister persister;
    std::shared_ptr<CommonSdk::IHttpService> authHttpService;
    CommonSdk::JsonHttpService loginHttpService, loginNoRetryHttpService;
    std::unique_ptr<CommonSdk::JsonHttpService> linkHttpService, queryHttpService;
    CommonSdk::Event<>::Token resumeSubscription = 0;
    CommonSdk::Event<bool>::Token networkSubscription = 0;

    std::unique_ptr<AuthToken> accessToken, refreshToken;
    // Completes when the player is logged in. Everything that needs a player waits for it. Null until the first login or
    // Authenticated().
    CommonSdk::ISettableFuture<PlayerInfoPointer> playerInfoFuture;
    CommonSdk::IFuture<std::string> refreshRequest;                   // the request in progress, or null
};

}  // namespace Vantor::AuthSdk
