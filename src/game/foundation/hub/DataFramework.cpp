#include "game/foundation/hub/DataFramework.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/backend/OnlineLogger.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/AddressableManager.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/hub/DeviceCapabilities.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/hub/ManagersToCome.h"
#include "game/foundation/hub/SdkStart.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/play/views/FaceTileView.h"
#include "game/popups/framework/GoogleBackButtonManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/VirtualGoodsHandler.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/layout/SafeAreaAsset.h"
#include "game/widgets/text/AddressablesFontStylesFallbackManager.h"

namespace Corvex {

using Engine::Handle;
using Engine::Platform;
using Zuzivaz::FaceTileView;
using Zuzivaz::TileView;

REGISTER_COMPONENT(DataFramework)

Handle<DataFramework> DataFramework::instance;
bool DataFramework::isQuitting = false;

DataFramework::DataFramework() = default;
DataFramework::~DataFramework() = default;

Handle<DataFramework> DataFramework::GetInstance() {
    if (isQuitting) return nullptr;
    if (!instance) Engine::SceneObject::Instantiate("DataFramework").KeepAcrossScenes();   // OnCreate sets it
    return instance;
}

void DataFramework::Describe(Engine::Fields& fields) {
    fields("faceTileTemplate", faceTileTemplate);
    fields("faceTileParent", faceTileParent);
    fields("debugToolsObject", debugToolsObject);
    fields("allowFakeAds", allowFakeAds);
}

void DataFramework::OnCreate() {
    TimeLogger::Log("DataFramework.Awake Start");
    instance = this;
    Logger::Start();   // the hub is made on the main thread

    const auto find = [this]<class T>(Handle<T>& manager) {
        manager = GetComponentInChildren<T>(true);
        Assertions::Assert::IsNotNull(manager, Engine::DemangleTypeName(typeid(T)));
    };
    std::apply([&](auto&... manager) { (find(manager), ...); }, managers);

    StartSdk();
    for (int i = 0; i < defaultTileCount; ++i) cachedTiles.push_back(MakeTile());
    if (!Platform::IsDevelopmentBuild() && debugToolsObject) debugToolsObject->Destroy();
    TimeLogger::Log("DataFramework.Awake End");
}

void DataFramework::Init() { StartRoutine(StartStartables()); }

Engine::Routine DataFramework::StartStartables() {
    const Handle<IStartable> startables[] = {
        Get<UserDataBehaviour>(),
        Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>(),
        Get<FBHandler>(),
        Get<AddressableManager>(),
        Get<LocalizationInitializer>(),
        Get<HelpshiftBehaviour>(),
        Get<WelcomeWagonManager>(),
    };
    // Each is a routine of its own, so that one that fails doesn't keep the next from starting.
    for (const auto& startable : startables) {
        if (startable) co_await StartRoutine(startable->Start());
    }
    for (const auto& startable : startables) {
        if (startable) co_await StartRoutine(startable->LateStart());
    }

    if (auto* loader = Get<GameConfigBehaviour>()->GetConfigLoader()) {
        loader->serverConfigurationsLoaded.Add(this, &DataFramework::OnServerConfigurationLoaded);
    }
}

void DataFramework::OnServerConfigurationLoaded() {
    if (const auto data = Get<GameConfigBehaviour>()->GetCommonLoggerData()) AddSdkLogLevels(*data);
}

void DataFramework::OnDestroy() {
    const auto gameConfig = std::get<Handle<GameConfigBehaviour>>(managers);
    auto* loader = gameConfig ? gameConfig->GetConfigLoader() : nullptr;
    if (loader) loader->serverConfigurationsLoaded.Remove(this, &DataFramework::OnServerConfigurationLoaded);
}

Ads::IAdProvider& DataFramework::GetAdProvider() {
    if (!adProvider) adProvider = std::make_unique<Ads::AdMob::AdProvider>();
    return *adProvider;
}

Ads::IBannerAdIntegration* DataFramework::GetBannerAd() { return GetAdProvider().GetBanner(); }
Ads::IInterstitialAdIntegration* DataFramework::GetInterstitialAd() { return GetAdProvider().GetInterstitial(); }
Ads::IRewardedAdIntegration* DataFramework::GetRewardedAd() { return GetAdProvider().GetRewarded(); }

Handle<FaceTileView> DataFramework::MakeTile() {
    FaceTileView& view = Engine::SceneObject::Instantiate(faceTileTemplate, faceTileParent.Get());
    view.GetObject().SetActive(false);
    view.SetCached(true);
    return view;
}

TileView& DataFramework::GetObjectPoolTile(int counter) {
    if (counter >= static_cast<int>(cachedTiles.size())) {
        counter = static_cast<int>(cachedTiles.size());
        cachedTiles.emplace_back();
    }
    if (!cachedTiles[counter]) cachedTiles[counter] = MakeTile();

    FaceTileView& view = *cachedTiles[counter];
    view.SetActiveFace(true);
    view.GetTransform().SetEuler({0, 0, 0});
    view.GetTransform().SetPosition({0, 0, 0});
    view.EnableClick();
    view.SetSortingOrder(1);
    view.SetSortingLayer("Default");
    return view;
}

void DataFramework::ResetFaceTile(const std::vector<Handle<TileView>>& faceTiles) {
    for (const auto& tile : faceTiles) {
        auto* view = dynamic_cast<FaceTileView*>(tile.Get());
        if (!view) continue;
        view->GetTransform().SetParent(faceTileParent.Get());
        view->SetMarkedAsDestroyed(false);
        for (const auto& renderer : view->GetRenderers()) renderer->SetColor(Engine::Color::White());
        view->SetColor(Engine::Color::White());
        view->ResetTileView();
        view->GetObject().SetActive(false);
    }
}

std::string DataFramework::GetGameName() { return Platform::GetPackageId(); }
std::string DataFramework::GetLocale() { return Platform::GetCulture(); }
std::string DataFramework::GetAppVersion() { return Platform::GetAppVersion(); }

std::optional<Vantor::CommonSdk::AnalyticsMarket> DataFramework::GetMarket() {
    return Vantor::CommonSdk::AnalyticsMarket::Google;
}

}  // namespace Corvex
