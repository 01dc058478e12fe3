#pragma once

#include <memory>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "engine/scene/Component.h"
#include "sdk/common/AnalyticsMarket.h"

namespace Corvex {

class AWSCognitoLambda;
class AWSSimpleNotification;
class AdTimeOutHelper;
class AddressableManager;
class AddressablesFontStylesFallbackManager;
class AppleSignInHelper;
class AutoPopupLogic;
class BattlePassManager;
class ComplianceHelper;
class CredentialsObject;
class DeeplinkHelper;
class DeviceCapabilities;
class EventManager;
class FBHandler;
class GameConfigBehaviour;
class GoogleBackButtonManager;
class GoogleSignInHelper;
class HelpshiftBehaviour;
class IAPHandler;
class InboxHelper;
class LeaderboardBehaviour;
class LocalizationInitializer;
class LuckyStreakManager;
class MainThreadDispatcher;
class MiniTournamentManager;
class NetworkReachabilityChecker;
class OOMWithExtraBoosterManager;
class OfferBundleLayoutProvider;
class OnlineLogger;
class PiggyBankManager;
class PlayerIdHelper;
class ProfileObserver;
class SafeAreaAsset;
class ScreenObserver;
class ShopProductManager;
class ThemeManager;
class TriggerManager;
class UserDataBehaviour;
class VirtualGoodsHandler;
class WelcomeWagonManager;

namespace Ads {
class IAdProvider;
class IBannerAdIntegration;
class IInterstitialAdIntegration;
class IRewardedAdIntegration;
}  // namespace Ads

namespace AnalyticsDataDispatching {
class AnalyticsDataDispatcher;
}

namespace Zuzivaz {
class ButtonBlockManager;
class Challenges;
class FaceTileView;
class FreeGoldAdManager;
class TileView;
}  // namespace Zuzivaz

// The hub: it holds the managers that live as long as the game, and starts its services. It is made from its template
// when somebody first asks for it, and stays across scenes.
//
//     DataFramework::Get<UserDataBehaviour>()->Save();
//
// Boards and tools also run without it: code that may be called there, or while the game quits, asks IsNotNull first,
// which makes none.
class DataFramework : public Engine::Component {
public:
    static Engine::Handle<DataFramework> GetInstance();   // none once the game quits
    static bool IsNull() { return isQuitting || !instance; }
    static bool IsNotNull() { return !IsNull(); }

    template <class T>
    static Engine::Handle<T> Get() {
        const auto hub = GetInstance();
        return hub ? std::get<Engine::Handle<T>>(hub->managers) : nullptr;
    }

    void Init();   // starts the services, one after another; nobody needs to wait

    Ads::IAdProvider& GetAdProvider();
    Ads::IBannerAdIntegration* GetBannerAd();
    Ads::IInterstitialAdIntegration* GetInterstitialAd();
    Ads::IRewardedAdIntegration* GetRewardedAd();
    bool AllowFakeAds() const { return allowFakeAds; }

    // Views of face tiles, which are many and slow to make. Who builds a board takes them by number, from 0, and
    // activates them; afterwards it gives them back.
    Zuzivaz::TileView& GetObjectPoolTile(int counter);
    void ResetFaceTile(const std::vector<Engine::Handle<Zuzivaz::TileView>>& faceTiles);

    static std::string GetGameName();
    static std::string GetLocale();
    static std::string GetAppVersion();
    static std::optional<Vantor::CommonSdk::AnalyticsMarket> GetMarket();

    float scaleFactor = 0;
    bool forceRestartOnMainScreen = false;   // the level map does so, and clears it

    DataFramework();
    ~DataFramework() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void OnQuit() override { isQuitting = true; }

private:
    static constexpr int defaultTileCount = 152;

    Engine::Routine StartStartables();
    void OnServerConfigurationLoaded();
    Engine::Handle<Zuzivaz::FaceTileView> MakeTile();

    static Engine::Handle<DataFramework> instance;
    static bool isQuitting;

    // Components of the same template, found by their types.
    template <class... T>
    using Handles = std::tuple<Engine::Handle<T>...>;
    Handles<Zuzivaz::FreeGoldAdManager, GoogleBackButtonManager, FBHandler, ShopProductManager, IAPHandler,
            VirtualGoodsHandler, AnalyticsDataDispatching::AnalyticsDataDispatcher, GameConfigBehaviour,
            UserDataBehaviour, NetworkReachabilityChecker, PlayerIdHelper, AWSCognitoLambda, CredentialsObject,
            ScreenObserver, AutoPopupLogic, AWSSimpleNotification, LocalizationInitializer, Zuzivaz::ButtonBlockManager,
            LeaderboardBehaviour, Zuzivaz::Challenges, ProfileObserver, MainThreadDispatcher, OnlineLogger,
            DeviceCapabilities, PiggyBankManager, HelpshiftBehaviour, WelcomeWagonManager, ComplianceHelper,
            AdTimeOutHelper, AppleSignInHelper, GoogleSignInHelper, AddressableManager,
            AddressablesFontStylesFallbackManager, BattlePassManager, EventManager, LuckyStreakManager, ThemeManager,
            DeeplinkHelper, InboxHelper, TriggerManager, OfferBundleLayoutProvider, MiniTournamentManager,
            OOMWithExtraBoosterManager, SafeAreaAsset>
        managers;

    Engine::Handle<Zuzivaz::FaceTileView> faceTileTemplate;
    Engine::Handle<Engine::Transform> faceTileParent;
    Engine::Handle<Engine::SceneObject> debugToolsObject;
    bool allowFakeAds = false;

    std::unique_ptr<Ads::IAdProvider> adProvider;
    std::vector<Engine::Handle<Zuzivaz::FaceTileView>> cachedTiles;
};

}  // namespace Corvex
