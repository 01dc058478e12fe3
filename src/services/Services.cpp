#include "services/Services.h"

#include "engine/core/Barrier.h"
#include "engine/platform/Platform.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "sdk/common/settings/ServiceHosts.h"
#include "services/CrashReports.h"
#include "services/ReviewService.h"
#include "services/backend/Backend.h"
#include "services/collector/Collector.h"
#include "services/content/ContentHost.h"
#include "services/identity/IdentityServices.h"
#include "services/logins/LoginServer.h"
#include "services/logins/LoginsOnPhone.h"
#include "services/logs/LogService.h"
#include "services/partners/AdNetwork.h"
#include "services/partners/ConsentPlatform.h"
#include "services/partners/Reminders.h"
#include "services/partners/SimulatedTrackers.h"
#include "services/partners/SupportDesk.h"
#include "services/partners/WebPage.h"
#include "services/phone/FrontCamera.h"
#include "services/phone/PermissionService.h"
#include "services/phone/ShareSheet.h"
#include "services/store/SimulatedStore.h"

namespace Services {
namespace {

using enum Corvex::ThirdPartyLoginTypes;

// Installs the built-in backend, which needs no network. So if the settings name no other backend, the game behaves as if a
// network were always reachable.
void InstallBackend() {
    constexpr const char* host = Corvex::JsonCredentials::simulatedHost;
    const auto backend = std::make_shared<Backend>();
    for (const auto provider : {Facebook, PlayService, SignInWithGoogle}) {
        backend->loginVerifiers[provider] = [provider](const std::string& person, const std::string& token) {
            return LoginServer::Get().IsGenuine(provider, person, token);
        };
    }
    Engine::WebRequest::Serve(fmt::format("https://{}/", host), [backend](const auto& request, const std::string& path) {
        return backend->Answer(request, path);
    });
    Engine::WebRequest::Serve(fmt::format("https://{}/content/", host), ContentHost::Answer);
    if (Corvex::CredentialsObject::GetData().cloudfrontApiUrl == host) {
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    }
}

// Installs the built-in log service, unless the settings name a real one.
void InstallLogService() {
    const auto& hosts = Vantor::CommonSdk::ServiceHosts::Get();
    if (hosts.logServiceDomain != hosts.simulatedDomain) return;
    for (const char* environment : {"prd", "stg"}) {
        Engine::WebRequest::Serve(
            fmt::format("https://{}{}.{}/", hosts.logServicePrefix, environment, hosts.logServiceDomain),
            [](const auto& request, const std::string& path) { return LogService::Get().Answer(request, path); });
    }
}

// Installs the built-in analytics collector, unless the settings name a real one.
void InstallCollector() {
    const auto& hosts = Vantor::CommonSdk::ServiceHosts::Get();
    if (hosts.serviceDomain != hosts.simulatedDomain) return;
    // The address goes on with the names of the game and the environment.
    Engine::WebRequest::Serve("https://analytics-", [](const auto& request, const std::string& path) {
        return Collector::Get().Answer(request, path);
    });
}

}  // namespace

// Installs stand-ins for everything outside the program: the backend, the phone, and the publisher's partners. A stand-in that
// can't read its saved state throws. The game then runs without it.
void Install() {
    Corvex::ICrashReporter::instance = std::make_shared<CrashReports>();
    Corvex::IReviewService::instance = std::make_shared<ReviewService>();
    InstallBackend();
    Engine::Guard(InstallLogins, "while installing the logins");
    Engine::Guard([] { Corvex::Ads::IAdNetwork::instance = std::make_shared<AdNetwork>(); }, "while installing the ad network");
    Corvex::IConsentPlatform::instance = std::make_shared<ConsentPlatform>();
    Engine::Guard([] { Corvex::IFirebase::instance = std::make_shared<Firebase>(); }, "while installing Firebase");
    Corvex::IFacebookEvents::instance = std::make_shared<FacebookEvents>();
    Corvex::IAdjust::instance = std::make_shared<Adjust>();
    Engine::Platform::ServeUrls(WebPage::site, WebPage::Show);
    Engine::Guard([] { Corvex::ISupportDesk::instance = std::make_shared<SupportDesk>(); }, "while installing the support desk");
    Corvex::LNS::ILocalNotificationService::instance = std::make_shared<Reminders>();
    Corvex::IPermissionService::instance = std::make_shared<PermissionService>();
    Corvex::IFrontCamera::instance = std::make_shared<FrontCamera>();
    Corvex::IShareSheet::instance = std::make_shared<ShareSheet>();
    Engine::Guard([] { Corvex::IStore::instance = std::make_shared<SimulatedStore>(); }, "while installing the store");
    Engine::Guard(InstallLogService, "while installing the log service");
    Engine::Guard(IdentityServices::Install, "while installing the identity services");
    Engine::Guard(InstallCollector, "while installing the analytics collector");
}

}  // namespace Services
