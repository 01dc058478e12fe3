#pragma once

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/records/AppRecords.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/analytics/sinks/IFirebase.h"

namespace Corvex::AnalyticsDataDispatching {

// Reports levels, goods, ads and purchases to Firebase. It also fetches Firebase's remote configuration at the start,
// and each time the player comes back to the game.
class AnalyticsDataDispatcherFA : public AnalyticsDataDispatcherBase,
                                  public std::enable_shared_from_this<AnalyticsDataDispatcherFA> {
public:
    explicit AnalyticsDataDispatcherFA(std::shared_ptr<IFirebase> firebase) : firebase(std::move(firebase)) {}
    void Start();   // subscribes to events after Firebase has checked its dependencies
    bool IsStarting() const { return isStarting; }   // false once this object has subscribed, or if Firebase can't start

    static float GetDeviceDiagonalSizeInInches();

    // Returns the player's percentile for each prediction, or an empty optional if the percentile is unknown. For
    // example, the key "predict_churn_0_30" is true if the player is among the top 30 percent. The result then contains
    // "churn" with 0.3.
    using Percentiles = std::vector<std::pair<std::string, std::optional<double>>>;
    static Percentiles GetFirebasePercentiles(const std::vector<std::string>& keys,
                                              const std::function<bool(const std::string& key)>& isTrue);

private:
    template <class Record>
    using Args = AnalyticsEventArgs<Record>;

    void InitializeFirebase(std::string problem);
    void RegisterOnEvents();
    void FetchRemoteConfig();
    void Activate();
    void TakeOverRemoteConfig(bool isNew);
    void LogConfiguredEvents();
    Engine::Json ReadRemoteConfig() const;
    void TakeOverPredictions();
    void OnTokenReceived(std::string token);
    void OnDynamicLinkReceived(std::string url);
    template <class... T>
    std::function<void(T...)> OnMainThread(void (AnalyticsDataDispatcherFA::*then)(T...));

    void OnLevelStarted(const Args<AnalyticsLevelData>& e);
    void OnLevelWon(const Args<AnalyticsLevelData>& e);
    void OnApplicationFocused(const Args<AnalyticsFocusData>& e);
    void OnPurchaseCurrencyAttempting(const Args<AnalyticsIAPData>& e);
    void OnPurchaseCurrencySucceeded(const Args<AnalyticsIAPData>& e);
    void OnAppRated(const Args<AnalyticsRateMeData>& e);
    void OnItemReceived(const Args<AnalyticsItemReceivedData>& e);
    void OnFBFriendsInvited(const Args<AnalyticsFriendInviteData>& e);
    void OnThirdPartyLoginSucceeded(const Args<AnalyticsLoginData>& e);
    void OnAdShowAttempt(const Args<AnalyticsAdData>& e);
    void OnAdOpening(const Args<AnalyticsAdData>& e) { LogAd(*e.eventData, "Opening"); }
    void OnAdRewarded(const Args<AnalyticsAdData>& e) { LogAd(*e.eventData, "Rewarded"); }
    void OnAdClosed(const Args<AnalyticsAdData>& e) { LogAd(*e.eventData, "Closed"); }
    void OnAdPaid(const Args<AnalyticsAdData>& e);
    void OnAdjustAttributionChanged(const Args<AnalyticsJsonData>& e);

    void LogPurchase(const AnalyticsIAPData& data);
    void LogAd(const AnalyticsAdData& data, const char* type);
    void LogGoods(const AnalyticsItemReceivedData& data);

    const std::shared_ptr<IFirebase> firebase;
    bool isStarting = false;
    // These goods were already logged with their purchase, so OnItemReceived() skips them.
    std::shared_ptr<const AnalyticsItemReceivedData> countedWithPurchase;
};

}  // namespace Corvex::AnalyticsDataDispatching
