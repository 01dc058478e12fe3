#include "game/accounts/maker/AuthHelper.h"

#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/hub/DataFramework.h"
#include "sdk/auth/AuthService.h"
#include "sdk/common/http/BackOff.h"
#include "sdk/common/injection/CommonInjector.h"
#include "sdk/common/logging/Logger.h"
#include "sdk/common/settings/ServiceHosts.h"

namespace Corvex {
namespace {

using namespace Vantor::CommonSdk;
using namespace Vantor::AuthSdk;

const Vantor::CommonSdk::Logger& log = LoggerManager::GetLogger("Corvex.AuthHelper");

// Logs the player in to the publisher's services, with a guest account. After an error, it tries again automatically, with longer
// and longer pauses, because requests may be waiting for the login.
class GuestLogin : public std::enable_shared_from_this<GuestLogin> {
public:
    GuestLogin(AuthService& auth, std::shared_ptr<IExecutor> executor) : auth(auth), executor(std::move(executor)) {}

    // Logs in now, unless a login is already running. A failed login is repeated after a pause, or when the network is back.
    void LogIn() {
        isLoginNeeded = true;
        if (isRunning) return;
        isRunning = true;
        if (const auto plannedRetry = std::exchange(nextTry, {})) plannedRetry.Cancel();   // because this attempt replaces it
        const auto self = shared_from_this();
        auth.Login(AuthCredentials::Guest()).Then([self](const LoginResult& result) {
            if (result.status != LoginResultStatus::Success) throw std::runtime_error("the login service has refused the guest");
            self->isRunning = self->isLoginNeeded = false;
            self->pauses.Reset();
        }).Catch([self](std::exception_ptr error) {
            self->isRunning = false;
            Log(error);
            self->TryLater();
        });
    }

    // The next attempt may be minutes away, so try at once.
    void OnNetworkReturned() {
        if (!isLoginNeeded) return;
        pauses.Reset();
        LogIn();
    }

private:
    // Logs why a login has failed. A missing network is no error.
    static void Log(const std::exception_ptr& error) {
        try {
            std::rethrow_exception(error);
        } catch (const HttpServiceOfflineException&) {
            log.Info("No network for the login", "Login");
        } catch (...) {
            log.Error(error, "Login failed for guest", "Login");
        }
    }
    void TryLater() {   // after a pause that gets longer each time
        nextTry = executor->Execute(pauses.NextBackOff(), [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->LogIn();
        });
    }

    AuthService& auth;
    const std::shared_ptr<IExecutor> executor;
    ExponentialBackOff pauses{2000, 300'000};
    IFuture<> nextTry;
    bool isLoginNeeded = false;   // true from LogIn() until a login has succeeded
    bool isRunning = false;
};

// Returns the settings of the publisher's login service.
std::shared_ptr<AuthSettings> MakeAuthSettings() {
    const auto settings = std::make_shared<AuthSettings>(ServiceHosts::Get().authSecret);
    settings->prefs.httpServiceQueue = true;   // requests that need a login wait in a queue for it, instead of failing
    settings->prefs.timeout = std::chrono::seconds(3);
    settings->prefs.maxAttempts = 2;
    settings->prefs.retryDelay = std::chrono::seconds(1);
    return settings;
}

// Makes sure that a failed login is repeated as soon as the phone is online again. Without this, the next attempt may be minutes
// away.
void WatchNetwork(const std::shared_ptr<GuestLogin>& guest) {
    // `guest` can't be used without the login service. So only that service keeps it alive, and this callback doesn't.
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add([weak = std::weak_ptr(guest)](const auto& e) {
        const auto self = weak.lock();
        if (self && e.networkReachability != Engine::NetworkReachability::NotReachable) self->OnNetworkReturned();
    });
}

}  // namespace

// Logs the player in to the publisher's services, which the game uses in the background. They get a guest account, so they needn't
// do anything for it, and don't notice it.
void AuthHelper::Initialize() {
    AuthService::Init(MakeAuthSettings());
    AuthService& auth = AuthService::GetService();
    const auto guest = std::make_shared<GuestLogin>(auth, *EngineCommonService::GetServices()->executor);
    // After each of these events, nobody is logged in. So the guest has to log in again.
    for (auto* event : {&auth.onUnauthenticated, &auth.onResumeOnline, &auth.onRefreshExpired}) {
        event->Add([guest] { guest->LogIn(); });
    }
    auth.onUnlinked.Add([guest](const PlayerInfoPointer&) { guest->LogIn(); });
    WatchNetwork(guest);
    guest->LogIn();
}

}  // namespace Corvex
