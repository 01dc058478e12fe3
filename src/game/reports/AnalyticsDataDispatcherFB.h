#pragma once

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/records/AppRecords.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/analytics/sinks/IFacebookEvents.h"

namespace Corvex::AnalyticsDataDispatching {

// Reports levels, hearts, purchases and ads to Facebook, together with the player's progress.
class AnalyticsDataDispatcherFB : public AnalyticsDataDispatcherBase {
public:
    explicit AnalyticsDataDispatcherFB(std::shared_ptr<IFacebookEvents> facebook);   // `facebook` must be initialized

private:
    template <class Record>
    using Args = AnalyticsEventArgs<Record>;

    void RegisterOnEvents();
    void OnLevelStarted(const Args<AnalyticsLevelData>& e) { LogProgress("LevelStarted", e.player); }
    void OnLevelWon(const Args<AnalyticsLevelData>& e);
    void OnAskedHeart(const Args<AnalyticsGiftingData>& e) { LogProgress("AskedHeart", e.player); }
    void OnSendHeart(const Args<AnalyticsGiftingData>& e) { LogProgress("SendHeart", e.player); }
    void OnReceivedHeart(const Args<AnalyticsGiftingData>& e) { LogProgress("ReceivedHeart", e.player); }
    void OnClaimedHeart(const Args<AnalyticsGiftingData>& e) { LogProgress("ClaimedHeart", e.player); }
    void OnPurchaseCurrencySucceeded(const Args<AnalyticsIAPData>& e);
    void OnAdOpening(const Args<AnalyticsAdData>& e) { LogProgress("AdOpening", e.player); }
    void OnOpenedFromPushNotification(const Args<AnalyticsNotificationData>& e);

    void LogProgress(const char* name, const PlayerSnapshots& player);

    const std::shared_ptr<IFacebookEvents> facebook;
};

}  // namespace Corvex::AnalyticsDataDispatching
