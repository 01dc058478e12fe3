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

// Tells Firebase of levels, goods, ads and purchases, in the words of its reports, and takes over what it tunes: at the start,
// and whenever the player comes back.
class AnalyticsDataDispatcherFA : public AnalyticsDataDispatcherBase,
                                  public std::enable_shared_from_this<AnalyticsDataDispatcherFA> {
public:
    explicit AnalyticsDataDispatcherFA(std::shared_ptr<IFirebase> firebase) : firebase(std::move(firebase)) {}
    void Start();   // it subscribes once Firebase has found all that it needs

    static float GetDeviceDiagonalSizeInInches();

    // How likely the player is to do something. Keys such as "predict_churn_0_30" tell that he is among the first 30 percent,
    // if their value is true.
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
    void SendPredictions();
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
    static void OnAdjustAttributionChanged(const Args<AnalyticsJsonData>& e);   // static: what came before isn't told again

    void LogAd(const AnalyticsAdData& data, const char* type);
    void LogGoods(const AnalyticsItemReceivedData& data);

    const std::shared_ptr<IFirebase> firebase;
    std::shared_ptr<const AnalyticsItemReceivedData> countedWithPurchase;   // it is told once more by itself
};

}  // namespace Corvex::AnalyticsDataDispatching
