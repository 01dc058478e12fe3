#include "game/reports/AnalyticsServices.h"

#include "engine/core/Barrier.h"
#include "engine/core/Strings.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/reports/AnalyticsDataDispatcherAJ.h"
#include "game/reports/AnalyticsDataDispatcherFA.h"
#include "game/reports/AnalyticsDataDispatcherFB.h"
#include "game/reports/AnalyticsDataDispatcherVN.h"
#include "game/reports/Snapshots.h"
#include "game/reports/collector/SdkCallbacks.h"
#include "sdk/adnetwork/AppleAdNetworkService.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/common/injection/CommonInjector.h"

namespace Corvex::AnalyticsDataDispatching {

using namespace Vantor::AnalyticsSdk;

REGISTER_COMPONENT(AnalyticsServices)

namespace {

// Starts the SDK that sends events to the publisher's collector.
void StartCollectorSdk() {
    const auto settings = std::make_shared<AnalyticsSettings>();
    settings->prefs.idleSendTimeout = std::chrono::seconds(2);
    settings->prefs.maxTimeBetweenSend = std::chrono::seconds(10);
    const bool isProduction = CredentialsObject::GetData().IsProduction();
    const auto testMode = AnalyticsCollectorMode::Pink;   // marks all events as tests
    settings->collectorMode = isProduction ? AnalyticsCollectorMode::Production : testMode;
    AnalyticsService::Init(settings, GetSdkCallbacks());
}

// Many players install the game because they have seen an ad for it. Tells the ad networks that the game was installed, so that
// they can find out which ad has led to this. Does nothing on platforms that don't support it.
void StartAdAttribution() {
    using namespace Vantor::AppleAdNetworkSdk;
    const std::string& gameId = Vantor::CommonSdk::EngineCommonService::GetServices()->settings->mirexGameId;
    const auto settings = std::make_shared<AppleAdNetworkSettings>(gameId);
    settings->disableConversionValuePolling = true;   // so the networks don't learn how valuable the player is
    AppleAdNetworkService::Init(settings);
    AppleAdNetworkService::GetService().RegisterAppForAdNetworkAttribution();
}

void ReportGameStart() { AnalyticsService::GetService().AppInitialized(); }

}  // namespace

AnalyticsServices::AnalyticsServices() = default;
AnalyticsServices::~AnalyticsServices() = default;

// Called when the game starts. Starts the publisher's analytics SDK before its other SDKs, because they report to it. All other
// analytics services start later, in Subscribe().
void AnalyticsServices::OnStart() {
    // For the SDK, the game has started when its menu opens for the first time. AppInitialized() ignores all later calls.
    Engine::World::Get().sceneLoaded.Add(*this, [this](const Engine::Scene& scene) {
        if (scene.GetName() == "MenuScene") AppInitialized();
    });

    const auto adId = Engine::Platform::GetAdvertisingId();   // empty if the player doesn't allow tracking
    AdvertisingIdentifierCallback(adId, /*trackingEnabled=*/adId.has_value(), /*error=*/"");

    // The publisher's SDKs ("Avro") only support certain app stores ("markets"). Games from other stores run without them.
    if (!DataFramework::GetMarket()) return Engine::Log::Warning("Avro is not supported on the current market: ");
    isCollectorSdkStarted = Engine::Guard(StartCollectorSdk, "while starting the analytics SDK");
    Engine::Guard(StartAdAttribution, "while starting ad attribution");
}

// Saves the id by which advertisers recognize the device. Other services and the backend need it.
void AnalyticsServices::AdvertisingIdentifierCallback(std::optional<std::string> advertisingId, bool trackingEnabled,
                                                      const std::string& error) {
    if (!Engine::Trim(error).empty()) return Logger::Log(Logger::LogCode::AdIdNotFetchable, error);
    AnalyticsDataDispatcher::adId = std::move(advertisingId);
    AnalyticsDataDispatcher::limitedAdTracking = !trackingEnabled;
}

// Starts the services that get the game's analytics events, such as a won level. If one of them can't start, the others still do.
//
// The publisher's collector must be the first one to get each event, because it gives the event a number ("eventId"). If another
// service then fails, its error is also reported as an event. So the error gets a higher number than the event that has caused it.
void AnalyticsServices::Subscribe(AnalyticsDataDispatcher& analytics) {
    if (hasSubscribed) return;   // the game was loaded again, and the services are still subscribed
    hasSubscribed = true;
    if (isCollectorSdkStarted) {
        Engine::Guard([&] {
            collector = std::make_unique<AnalyticsDataDispatcherVN>(analytics);
            if (hasMenuOpened) ReportGameStart();   // AppInitialized() couldn't do it before the collector existed
        }, "while starting the collector's events");
    }
    Engine::Guard([this] { StartFirebase(); }, "while starting Firebase");
    StartRoutine(StartAdjust());
    StartRoutine(StartFacebook());
}

void AnalyticsServices::StartFirebase() {
    if (!IFirebase::instance) return;
    firebase = std::make_shared<AnalyticsDataDispatcherFA>(IFirebase::instance);
    firebase->Start();
}

// Starts Adjust, which finds out which ad has brought the player to the game. The game reports this to Firebase, but can only do so
// after Firebase has started. So Adjust waits until Firebase has started, or has failed to start.
Engine::Routine AnalyticsServices::StartAdjust() {
    const auto service = IAdjust::instance;
    if (!service) co_return;
    co_await Engine::While{[this] { return firebase && firebase->IsStarting(); }};
    adjust = std::make_shared<AnalyticsDataDispatcherAJ>(service);
    adjust->StartAdjust();
}

// Lets Facebook get the game's events as soon as its SDK has started. The SDK starts by itself, which can take some time.
Engine::Routine AnalyticsServices::StartFacebook() {
    const auto service = IFacebookEvents::instance;
    if (!service) co_return;
    co_await Engine::Until{[service] { return service->IsInitialized(); }};
    facebook = std::make_unique<AnalyticsDataDispatcherFB>(service);
}

void AnalyticsServices::AppInitialized() {
    if (hasMenuOpened) return;
    hasMenuOpened = true;
    if (collector) ReportGameStart();
}

std::shared_ptr<const PlayerSnapshots> AnalyticsServices::TakeSnapshots() { return TakePlayerSnapshots(); }

}  // namespace Corvex::AnalyticsDataDispatching
