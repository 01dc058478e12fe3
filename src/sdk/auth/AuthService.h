#pragma once

#include "engine/core/Event.h"
#include "sdk/auth/AuthRecords.h"
#include "sdk/auth/AuthSettings.h"
#include "sdk/auth/Jwt.h"
#include "sdk/common/executor/ICommonAppBehavior.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/JsonHttpService.h"
#include "sdk/common/platform/NetworkState.h"

namespace Vantor::AuthSdk {

// Hears of what the auth service has settled. Who wants to know more overrides it.
class IAnalyticsReporter {
public:
    virtual ~IAnalyticsReporter() = default;

    virtual void SendLogin(const std::string& playerId, AccountType type, LoginResultStatus result) {}
    virtual void SendLink(const std::string& playerId, AccountType type, LinkResultStatus result, bool force) {}
    virtual void SendUnlink(const std::string& playerId, AccountType type, UnlinkResultStatus result) {}
};

// Who the player is to the maker's services. He logs in with an account, as a guest at least, and gets two tokens: other
// services take the one, and the other buys a new one when that has ended.
//
// Requests through GetHttpService wait until somebody is logged in, and bear his token.
class AuthService : public std::enable_shared_from_this<AuthService> {
public:
    struct Parts {
        CommonSdk::Uri endpoint;
        std::shared_ptr<CommonSdk::IHttpService> httpService;
        std::shared_ptr<CommonSdk::IExecutor> executor;
        std::shared_ptr<const CommonSdk::ITimeFunctions> timeFunctions;
        std::shared_ptr<CommonSdk::ICommonAppBehavior> appBehavior;
        std::shared_ptr<CommonSdk::INetworkState> networkState;
        std::filesystem::path folder;                 // for the token and the guest's id
        std::function<std::string()> getOrbix;        // the device's id
        std::string sharedSecret;                     // bytes
        std::shared_ptr<IAnalyticsReporter> analytics = std::make_shared<IAnalyticsReporter>();
        AuthPrefs prefs;
    };

    static void Init(std::shared_ptr<AuthSettings> settings);   // once for each living scope
    static AuthService& GetService();                           // throws before Init

    static std::shared_ptr<AuthService> Create(const Parts& parts);
    ~AuthService();

    // In milliseconds; those of the settings if none.
    using Timeout = std::optional<int>;
    CommonSdk::IFuture<LoginResult> Login(AuthCredentials credentials, bool retry = true, Timeout timeout = {});
    CommonSdk::IFuture<LinkResult> Link(AuthCredentials credentials, bool force = false, Timeout timeout = {});
    CommonSdk::IFuture<UnlinkResult> Unlink(AuthCredentials credentials, Timeout timeout = {});
    CommonSdk::IFuture<UnlinkResult> UnlinkId(const AuthIdentity& identity, Timeout timeout = {});
    void Logout();

    // Done once somebody is logged in. Unless it may wait, it fails at once while nobody is.
    CommonSdk::IFuture<PlayerInfoPointer> Authenticated(std::optional<bool> wait = {});
    void Unblock();                                             // fails all who wait
    PlayerInfoPointer GetPlayerInfo();                          // also of the last time, then not authenticated
    const std::shared_ptr<CommonSdk::IHttpService>& GetHttpService() const { return authHttpService; }

    struct AccountMapping {
        std::string playerId, accountId;
    };
    CommonSdk::IFuture<std::vector<AccountMapping>> LookupAccounts(AccountType type, const std::vector<std::string>& ids);
    CommonSdk::IFuture<std::vector<PlayerInfo>> LookupPlayers(const std::vector<std::string>& playerIds);
    // Of one. They fail if the service knows nobody.
    CommonSdk::IFuture<std::string> LookupAccount(AccountType type, const std::string& id);   // his player id
    CommonSdk::IFuture<PlayerInfo> LookupPlayer(const std::string& playerId);

    Engine::Event<const PlayerInfoPointer&> onAuthenticated;    // somebody else than before
    Engine::Event<> onUnauthenticated;                          // the game should log in
    Engine::Event<const PlayerInfoPointer&> onLinked, onUnlinked;
    Engine::Event<> onRefreshExpiring, onRefreshExpired;
    Engine::Event<const std::string&> onAccessTokenUpdated;     // empty if there is none any more
    Engine::Event<> onResumeOnline;                             // the network is back, and nobody logged in

private:
    friend class AuthHttpService;
    struct AuthToken;
    struct TokenReply;

    explicit AuthService(const Parts& parts);
    void Start();

    void Fill(AuthCredentials& credentials) const;
    CommonSdk::HttpRequest<Engine::Json> MakeRequest(std::vector<std::string> path, const Engine::Json& body,
                                                     Timeout timeout) const;
    template <class Report>
    CommonSdk::IFuture<UnlinkResult> Unlink(const CommonSdk::HttpRequest<Engine::Json>& request, bool knowsLastAccount,
                                            Report report);
    void LinkOrbix(const PlayerInfoPointer& player);

    PlayerInfoPointer SetAccessToken(const std::string& token);   // empty: there is none any more
    void SetRefreshToken(const std::string& token);
    CommonSdk::IFuture<std::string> GetCurrentToken();
    CommonSdk::IFuture<std::string> Refresh();
    PlayerInfoPointer GetAuthenticatedPlayer() const;
    std::string GetPlayerId();
    void Resume();

    const Parts parts;
    JwtPayloadPersister persister;
    std::shared_ptr<CommonSdk::IHttpService> authHttpService;
    CommonSdk::JsonHttpService loginHttpService, loginNoRetryHttpService;
    std::unique_ptr<CommonSdk::JsonHttpService> linkHttpService, queryHttpService;
    CommonSdk::Event<>::Token resuming = 0;
    CommonSdk::Event<bool>::Token networking = 0;

    std::unique_ptr<AuthToken> accessToken, refreshToken;
    CommonSdk::ISettableFuture<PlayerInfoPointer> playerInfoFuture;   // none until somebody asks or logs in
    CommonSdk::IFuture<std::string> refreshRequest;                   // the one under way
};

}  // namespace Vantor::AuthSdk
