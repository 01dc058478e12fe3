#include "game/reports/AnalyticsServices.h"

#include "engine/core/Barrier.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/reports/AnalyticsDataDispatcherVN.h"
#include "game/reports/Snapshots.h"

namespace Corvex::AnalyticsDataDispatching {

using namespace Vantor::AnalyticsSdk;

REGISTER_COMPONENT(AnalyticsServices)

AnalyticsServices::~AnalyticsServices() = default;

void AnalyticsServices::OnStart() {
    Engine::World::Get().sceneLoaded.Add(*this, [this](const Engine::Scene& scene) {
        if (scene.GetName() == "MenuScene") AppInitialized();
    });
    if (!DataFramework::GetMarket()) return Engine::Log::Warning("Avro is not supported on the current market: ");
    isSdkStarted = Engine::Guard([] {
        const auto settings = std::make_shared<AnalyticsSettings>();
        settings->prefs.idleSendTimeout = std::chrono::seconds(2);
        settings->prefs.maxTimeBetweenSend = std::chrono::seconds(10);
        const bool isProduction = CredentialsObject::GetData().IsProduction();
        settings->collectorMode = isProduction ? AnalyticsCollectorMode::Production : AnalyticsCollectorMode::Pink;
        AnalyticsService::Init(settings, AnalyticsDataDispatcherVN::GetCallbacks());
    }, "in the start of the maker's analytics");
}

void AnalyticsServices::Subscribe(AnalyticsDataDispatcher& analytics) {
    if (!isSdkStarted) return;
    vn = std::make_unique<AnalyticsDataDispatcherVN>(analytics);
    if (isAppInitialized) AnalyticsService::GetService().AppInitialized();
}

void AnalyticsServices::AppInitialized() {
    if (std::exchange(isAppInitialized, true)) return;
    if (vn) AnalyticsService::GetService().AppInitialized();
}

std::shared_ptr<const PlayerSnapshots> AnalyticsServices::TakeSnapshots() { return TakePlayerSnapshots(); }

}  // namespace Corvex::AnalyticsDataDispatching
