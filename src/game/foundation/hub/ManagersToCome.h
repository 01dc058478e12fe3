#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "engine/core/Math.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Component.h"
#include "game/config/liveops/TournamentData.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/hub/ISocialLogin.h"
#include "game/foundation/hub/IStartable.h"
#include "game/popups/pool/PoolableBehaviour.h"
#include "game/words/GoodType.h"
#include "game/words/PopupShopReason.h"
#include "game/words/WorldLevelIndex.h"

// What the hub holds and nobody has built yet: it bears its real name and answers as when idle, so that the hub is
// whole from the first day. Whoever builds one removes it here and includes its header where the compiler misses it.
namespace Corvex {

namespace Zuzivaz {
class GameModel;
enum class ChallengeType;
enum class SpecialType : std::int32_t;
struct LevelContext;
}  // namespace Zuzivaz

class CorvexEvent;
class CorvexOffer;
class EventSetting;
class MicroEvent;
class OfferSetting;
enum class Placements;
struct BattlePass;
struct DogChallenge;
struct LuckyWheel;
struct Survey;

class StartableToCome : public Engine::Component, public IStartable {
public:
    Engine::Routine Start() override { co_return; }
    Engine::Routine LateStart() override { co_return; }
};

class SocialLoginToCome : public ISocialLogin {
public:
    bool IsSignedIn() const override { return false; }
    std::string GetUserId() const override { return {}; }
    std::string GetToken() const override { return {}; }
    void SignOut() override {}
};

class FBHandler : public StartableToCome, public SocialLoginToCome {};
class HelpshiftBehaviour : public StartableToCome {};
class LocalizationInitializer : public StartableToCome {
public:
    static std::string GetCurrentLanguage() { return "English"; }
};

class WelcomeWagonManager : public StartableToCome {
public:
    bool IsActive() const { return false; }
    float GetAdditionalWinChance() const { return 0; }
};

class AWSSimpleNotification : public Engine::Component {};
class AdTimeOutHelper : public Engine::Component {};
class AppleSignInHelper : public Engine::Component, public SocialLoginToCome {};

class AutoPopupLogic : public Engine::Component {
public:
    void SetPopupConfirmation(const std::string& popupName, const std::string& version, bool confirmed) {}
};

class BattlePassManager : public Engine::Component {
public:
    void EnableGoldenPass(const std::string& purchasedId) {}
    bool HasBattlePass() const { return false; }
    int GetCurrentLevel() const { return 0; }
    int GetBPMaxLevel() const { return 0; }
    int CalculatePoints(int retry, bool isMarkedHard) const { return 0; }
    void AddCollectedPoints(int amount) {}
};

class ComplianceHelper : public Engine::Component {};
class DeeplinkHelper : public Engine::Component {};
class EventManager : public Engine::Component {
public:
    CommandLibrary::CommandEnumerator TryActivateEvent(EventSetting& setting) { co_return; }
    void ParseEvents() {}
    const Survey* GetCurrentSurvey() const { return nullptr; }
    const BattlePass* GetCurrentBattlePass() const { return nullptr; }
    const DogChallenge* GetCurrentDogChallenge() const { return nullptr; }
    const LuckyWheel* GetCurrentLuckyWheel() const { return nullptr; }
    std::vector<const CorvexEvent*> GetFutureActiveEvent() const { return {}; }   // by their start
};
class GoogleSignInHelper : public Engine::Component, public SocialLoginToCome {};

struct ProductMetadata {
    double localizedPrice = 0;
    std::string localizedPriceString;   // "$ 4.99"
};

class IAPHandler : public Engine::Component {
public:
    static bool IsInitialized() { return false; }
    std::optional<ProductMetadata> GetProductMeta(const std::string& productId) const { return {}; }
};

class InboxHelper : public Engine::Component {
public:
    void FetchAllRequest() {}
};

class TournamentHandler {
public:
    bool canParticipate = false;
    int tournamentId = -1, currentId = -1;

    bool IsRunning() const { return false; }
    int GetEventId() const { return -1; }
    bool CanParticipate() const { return canParticipate; }
    bool HasData() const { return tournamentId != -1; }
    int GetTournamentId() const { return tournamentId; }   // -1 without data
    int GetCurrentId() const { return currentId; }
    bool HasRankingInformation() const { return false; }
    LeagueType GetLeague() const { return LeagueType::None; }
    std::optional<int> GetOwnRank() const { return {}; }
};

class LeaderboardBehaviour : public Engine::Component {
public:
    TournamentHandler& GetTournament(TournamentTypes type) { return tournaments[type]; }
    TournamentHandler* GetActiveTournament(SharedLeagueTypes sharedLeague) { return nullptr; }

private:
    std::map<TournamentTypes, TournamentHandler> tournaments;
};

class LuckyStreakManager : public Engine::Component {
public:
    bool IsLuckyStreakLevel(const Zuzivaz::LevelContext& context, WorldLevelIndex level, bool checkProgress) const {
        return false;
    }
};
class MiniTournamentManager : public Engine::Component {};

struct NetworkReachabilityChangedEventArgs {
    Engine::NetworkReachability networkReachability;
};

class NetworkReachabilityChecker : public Engine::Component {
public:
    Engine::NetworkReachability GetLastState() const { return Engine::Platform::GetNetworkReachability(); }
    Engine::Event<const NetworkReachabilityChangedEventArgs&> networkReachabilityChanged;
};

class OOMWithExtraBoosterManager : public Engine::Component {
public:
    void PrepareOOMConfig(int continuesUsed) {}
    bool IsOOMWithExtraBoosterEnabled() const { return false; }
    void AddBoosters(Zuzivaz::GameModel& model) {}
};

class OfferBundleLayoutProvider : public Engine::Component {};
class PiggyBankManager : public Engine::Component {};

class ProfileObserver : public Engine::Component {
public:
    void StartObservation() {}
};

class ShopProductManager : public Engine::Component {};
class ThemeManager : public Engine::Component {};

class MicroEventSetting;
enum class ItemEndReason;

class MicroEventsManager {
public:
    using ItemAndSetting = std::pair<std::shared_ptr<const MicroEvent>, MicroEventSetting*>;

    const MicroEvent* GetFutureActiveEvent() const { return nullptr; }
    std::vector<ItemAndSetting> GetActive() const { return {}; }
    const MicroEvent* GetCurrentWatermarkEvent() const { return nullptr; }   // whose marks the player collects in levels
    int GetStep(const MicroEvent& microEvent, int& total) const { return 1; }   // of its chain
    void MicroEventUpdatedSignal() {}
};

class OffersManager {
public:
    using OfferAndSetting = std::pair<std::shared_ptr<const CorvexOffer>, OfferSetting*>;
    using Action = std::function<void()>;

    std::vector<OfferAndSetting> GetActiveImmidiateOffers() const { return {}; }
    Engine::Routine LoadImmediateOffer(std::shared_ptr<const CorvexOffer> offerToShow, Placements placement,
                                       GoodType specialGoodType, Action onOfferShowed, Action onBoughtAction,
                                       std::function<void(bool isBought)> onConsumed) {
        onOfferShowed();
        co_return;
    }
};

class TriggerManager : public Engine::Component {
public:
    OffersManager& GetOffersManager() { return offersManager; }
    MicroEventsManager& GetMicroEventsManager() { return microEventsManager; }
    void EndItems(ItemEndReason endReason) {}
    void RefreshAvailable() {}
    void ShowShopPopup(PopupShopReason reason, std::function<void()> afterAction) {   // closed at once
        if (afterAction) afterAction();
    }

private:
    MicroEventsManager microEventsManager;
    OffersManager offersManager;
};

namespace LNS {

struct LocalNotification {
    std::string title, message;
    Engine::UtcTime fireDate;
};

class LocalNotificationHandler : public Engine::Component {
public:
    using Generator = std::function<std::vector<LocalNotification>()>;

    void RegisterNotificationFuncs(const Engine::Object& owner, Generator generator) {}
};

}  // namespace LNS

// The service that tells which advertisement brought the player.
class Adjust {
public:
    static void GdprForgetMe() {}
};

namespace Ads {

class IBannerAdIntegration;
class IInterstitialAdIntegration;
class IRewardedAdIntegration;

class IAdProvider {
public:
    virtual ~IAdProvider() = default;
    virtual IBannerAdIntegration* GetBanner() const = 0;
    virtual IInterstitialAdIntegration* GetInterstitial() const = 0;
    virtual IRewardedAdIntegration* GetRewarded() const = 0;
};

namespace AdMob {

class AdProvider : public IAdProvider {
public:
    IBannerAdIntegration* GetBanner() const override { return nullptr; }
    IInterstitialAdIntegration* GetInterstitial() const override { return nullptr; }
    IRewardedAdIntegration* GetRewarded() const override { return nullptr; }
};

}  // namespace AdMob
}  // namespace Ads

namespace AnalyticsDataDispatching {

class AnalyticsDataDispatcherFA {
public:
    static Engine::Json GetFirebaseRemoteConfigJsonData() { return Engine::Json::object(); }
};

// What happens in one attempt at a level.
class LevelTracking {
public:
    std::string GetCurrentUUID() const { return {}; }
    void LevelStarted(auto&&...) {}
    void LevelCompleted(auto&&...) {}
    void Update(double deltaTime) {}
    void IncreaseContinueShown(int amount) {}
    void IncreaseContinueCount(int amount) {}
    void IncreasePowerUpsUsage(Zuzivaz::SpecialType type) {}
    void CountUndoUsedInARow() {}
    void ResetUndoCountInARow() {}
};

}  // namespace AnalyticsDataDispatching

namespace Zuzivaz {

class Challenge {
public:
    bool GetClaimed() const { return false; }
};

class Challenges : public Engine::Component {
public:
    std::vector<std::shared_ptr<Challenge>> dailyChallenges;
    Engine::Event<> dailyChallengesChanged;

    void IncreaseProgress(ChallengeType type, int amount) {}
    void IncreaseSpinWheelStars(int amount) {}
    void ApplyDailyChallengeProgress() {}
};

class FreeGoldAdManager : public Engine::Component {};

}  // namespace Zuzivaz
}  // namespace Corvex
