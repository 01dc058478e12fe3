#pragma once

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/records/AppRecords.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/analytics/sinks/IAdjust.h"

namespace Corvex::AnalyticsDataDispatching {

// Tells Adjust what the player does, and saves what Adjust knows about the ad that has brought the player to the game.
class AnalyticsDataDispatcherAJ : public AnalyticsDataDispatcherBase,
                                  public std::enable_shared_from_this<AnalyticsDataDispatcherAJ> {
public:
    explicit AnalyticsDataDispatcherAJ(std::shared_ptr<IAdjust> adjust) : adjust(std::move(adjust)) {}
    void StartAdjust();   // does nothing if there are no credentials

private:
    template <class Record>
    using Args = AnalyticsEventArgs<Record>;

    void AddSessionParameters(const AdjustCredentials::AdjustPlatform& platform);
    void RegisterOnEvents();
    void FireEvent(const std::string& name);
    static void UpdateAttribution(Engine::Json attribution) { GetAnalytics().SetAdjustAttributionJson(std::move(attribution)); }
    void OnAttributionChanged(Engine::Json attribution);

    void OnApplicationFocusChanged(const Args<AnalyticsFocusData>& e);
    void OnLevelWon(const Args<AnalyticsLevelData>& e);
    void OnAdShowAttempt(const Args<AnalyticsAdData>& e);
    void OnAdRewarded(const Args<AnalyticsAdData>& e);
    void OnAppRated(const Args<AnalyticsRateMeData>& e);
    void OnLevelStarted(const Args<AnalyticsLevelData>& e);
    void OnThirdPartyLoginSucceeded(const Args<AnalyticsLoginData>& e);
    void OnLevelLost(const Args<AnalyticsLevelData>& e);
    void OnPurchase(const Args<AnalyticsIAPData>& e);

    const std::shared_ptr<IAdjust> adjust;
    std::map<std::string, std::string> eventTokens;   // the keys are event names
};

}  // namespace Corvex::AnalyticsDataDispatching
