#include "game/accounts/maker/AuthHelper.h"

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

// Logs the player in to the publisher's services, with a guest account. After an error, it tries again after a pause, because
// requests may be waiting for the login.
class GuestLogin : public std::enable_shared_from_this<GuestLogin> {
public:
    GuestLogin(AuthService& auth, std::shared_ptr<IExecutor> executor) : auth(auth), executor(std::move(executor)) {}

    void LogIn() {
        if (isRunning) return;
        isRunning = true;
        const auto self = shared_from_this();
        auth.Login(AuthCredentials::Guest()).Then([self](const LoginResult& result) {
            if (result.status != LoginResultStatus::Success) throw std::runtime_error("the login service has refused the guest");
            self->isRunning = false;
            self->pauses.Reset();
        }).Catch([self](std::exception_ptr error) {
            self->isRunning = false;
            Log(error);
            self->TryLater();
        });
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
        executor->Execute(pauses.NextBackOff(), [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->LogIn();
        });
    }

    AuthService& auth;
    const std::shared_ptr<IExecutor> executor;
    ExponentialBackOff pauses{2000, 300'000};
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
    guest->LogIn();
}

}  // namespace Corvex
