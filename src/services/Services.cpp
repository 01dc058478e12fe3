#include "services/Services.h"

#include "engine/core/Barrier.h"
#include "engine/platform/Platform.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "sdk/common/settings/ServiceHosts.h"
#include "services/CrashReports.h"
#include "services/backend/Backend.h"
#include "services/collector/Collector.h"
#include "services/content/ContentHost.h"
#include "services/identity/IdentityServices.h"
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

// The backend is the game's server, which keeps the players' progress, clubs and tournaments. Installs a built-in one, which
// answers all requests to the address `host`. The game uses it unless the settings name another backend.
void InstallBackend() {
    constexpr const char* host = Corvex::JsonCredentials::simulatedHost;
    Backend::instance = std::make_shared<Backend>();
    Engine::WebRequest::Serve(fmt::format("https://{}/", host), [](const auto& request, const std::string& path) {
        return Backend::instance->Answer(request, path);
    });
    Engine::WebRequest::Serve(fmt::format("https://{}/content/", host), ContentHost::Answer);   // for downloads, such as new cities
    const bool isUsed = Corvex::CredentialsObject::GetData().cloudfrontApiUrl == host;
    if (isUsed) {   // it needs no network, so let the game believe that there always is one
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    }
}

// The game sends parts of its log to a server, so that the developers notice errors on players' phones. Lets a built-in server
// receive them, unless the settings name a real one.
void InstallLogService() {
    const auto& hosts = Vantor::CommonSdk::ServiceHosts::Get();
    if (hosts.logServiceDomain != hosts.simulatedDomain) return;
    for (const char* environment : {"prd", "stg"}) {   // production and staging
        Engine::WebRequest::Serve(
            fmt::format("https://{}{}.{}/", hosts.logServicePrefix, environment, hosts.logServiceDomain),
            [](const auto& request, const std::string& path) { return LogService::Get().Answer(request, path); });
    }
}

// The game reports to a server what players do (analytics). Lets a built-in server answer these requests, unless the settings name
// a real one.
void InstallCollector() {
    const auto& hosts = Vantor::CommonSdk::ServiceHosts::Get();
    const bool isRealServer = hosts.serviceDomain != hosts.simulatedDomain;
    if (isRealServer) return;
    // This is only the beginning of the address. It goes on with the name of the game, for example.
    Engine::WebRequest::Serve("https://analytics-", [](const auto& request, const std::string& path) {
        return Collector::Get().Answer(request, path);
    });
}

}  // namespace

// On a phone, the game uses many services outside the program: the phone's store, its camera, the backend, ad networks and others.
// This installs a stand-in for each, so that the game runs without them. If a stand-in can't read its saved state, it throws. Then
// Guard() logs the error, and the game runs without this service.
//
// Only the store's rating dialog (IReviewService) has no stand-in. Players rate the game on the store's page instead.
void Install() {
    Corvex::ICrashReporter::instance = std::make_shared<CrashReports>();
    InstallBackend();   // only reads its saved state when the game calls it
    Engine::Guard(InstallLogins, "while installing the logins");
    Corvex::Ads::IAdNetwork::instance = std::make_shared<AdNetwork>();
    Corvex::IConsentPlatform::instance = std::make_shared<ConsentPlatform>();
    Corvex::IFirebase::instance = std::make_shared<Firebase>();
    Corvex::IFacebookEvents::instance = std::make_shared<FacebookEvents>();
    Corvex::IAdjust::instance = std::make_shared<Adjust>();
    Engine::Platform::ServeUrls(WebPage::site, WebPage::Show);
    Corvex::ISupportDesk::instance = std::make_shared<SupportDesk>();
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
