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

// Logs in as a guest. After an error, it tries again automatically, with longer and longer pauses,
// because requests may be waiting for the login.
class GuestLogin : public std::enable_shared_from_this<GuestLogin> {
public:
    GuestLogin(AuthService& auth, std::shared_ptr<IExecutor> executor) : auth(auth), executor(std::move(executor)) {}

    void LogIn() {
        isDue = true;
        if (std::exchange(isRunning, true)) return;
        if (const auto waiting = std::exchange(nextTry, {})) waiting.Cancel();
        const auto self = shared_from_this();
        auth.Login(AuthCredentials::Guest()).Then([self](const LoginResult& result) {
            if (result.status != LoginResultStatus::Success) throw std::runtime_error("the login service has refused the guest");
            self->isRunning = self->isDue = false;
            self->pauses.Reset();
        }).Catch([self](std::exception_ptr error) {
            self->isRunning = false;
            Log(error);
            self->TryLater();
        });
    }

    // The next attempt may be minutes away, so try at once.
    void OnNetworkReturned() {
        if (!isDue) return;
        pauses.Reset();
        LogIn();
    }

private:
    static void Log(const std::exception_ptr& error) {
        try {
            std::rethrow_exception(error);
        } catch (const HttpServiceOfflineException&) {
            log.Info("No network for the login", "Login");
        } catch (...) {
            log.Error(error, "Login failed for guest", "Login");
        }
    }
    void TryLater() {
        nextTry = executor->Execute(pauses.NextBackOff(), [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->LogIn();
        });
    }

    AuthService& auth;
    const std::shared_ptr<IExecutor> executor;
    ExponentialBackOff pauses{2000, 300'000};
    IFuture<> nextTry;
    bool isDue = false;   // true from LogIn() until a login has succeeded
    bool isRunning = false;
};

}  // namespace

void AuthHelper::Initialize() {
    const auto settings = std::make_shared<AuthSettings>(ServiceHosts::Get().authSecret);
    settings->prefs.httpServiceQueue = true;
    settings->prefs.timeout = std::chrono::seconds(3);
    settings->prefs.maxAttempts = 2;
    settings->prefs.retryDelay = std::chrono::seconds(1);
    AuthService::Init(settings);

    AuthService& auth = AuthService::GetService();
    const auto guest = std::make_shared<GuestLogin>(auth, *EngineCommonService::GetServices()->executor);
    for (auto* event : {&auth.onUnauthenticated, &auth.onResumeOnline, &auth.onRefreshExpired}) {
        event->Add([guest] { guest->LogIn(); });
    }
    auth.onUnlinked.Add([guest](const PlayerInfoPointer&) { guest->LogIn(); });
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add([weak = std::weak_ptr(guest)](const auto& e) {
        const auto self = weak.lock();
        if (self && e.networkReachability != Engine::NetworkReachability::NotReachable) self->OnNetworkReturned();
    });
    guest->LogIn();
}

}  // namespace Corvex
