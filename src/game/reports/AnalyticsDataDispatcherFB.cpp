#include "game/reports/AnalyticsDataDispatcherFB.h"

namespace Corvex::AnalyticsDataDispatching {

constexpr int TutorialLevelNumber = 18;   // winning this level completes the tutorial

AnalyticsDataDispatcherFB::AnalyticsDataDispatcherFB(std::shared_ptr<IFacebookEvents> facebook) : facebook(std::move(facebook)) {
    RegisterOnEvents();
    InvokeMissingEvents();
}

void AnalyticsDataDispatcherFB::RegisterOnEvents() {
    using FB = AnalyticsDataDispatcherFB;
    AnalyticsDataDispatcher& analytics = GetAnalytics();
    analytics.onLevelStarted.Add<&FB::OnLevelStarted>(this);
    analytics.onLevelWon.Add<&FB::OnLevelWon>(this);
    analytics.onHeartAsked.Add<&FB::OnAskedHeart>(this);
    analytics.onHeartSent.Add<&FB::OnSendHeart>(this);
    analytics.onHeartReceived.Add<&FB::OnReceivedHeart>(this);
    analytics.onHeartClaimed.Add<&FB::OnClaimedHeart>(this);
    analytics.onPurchaseCurrencySucceeded.Add<&FB::OnPurchaseCurrencySucceeded>(this);
    analytics.onAdOpening.Add<&FB::OnAdOpening>(this);
    analytics.onEnteredForegroundFromPushNotification.Add<&FB::OnOpenedFromPushNotification>(this);
    analytics.onStartedFromPushNotification.Add<&FB::OnOpenedFromPushNotification>(this);
}

void AnalyticsDataDispatcherFB::LogProgress(const char* name, const PlayerSnapshots& player) {
    facebook->LogAppEvent(name, 1, player.progressData.GetDataDict());
}

// Reports how far the player has come. Only their latest level counts, not an older one that they have won again.
void AnalyticsDataDispatcherFB::OnLevelWon(const Args<AnalyticsLevelData>& e) {
    const auto wonNumber = e.eventData->GetAbsoluteNumber();
    const auto completedLevels = e.player.progressData.GetLevelIndex();   // the index of the next level, counted from 0
    const bool isLatestLevel = wonNumber == completedLevels;
    if (isLatestLevel) {
        LogProgress("ProgressNextLevel", e.player);
        AnalyticsDict level;
        level["fb_level"] = wonNumber;
        facebook->LogAppEvent("fb_mobile_level_achieved", {}, level);
    }
    if (wonNumber == TutorialLevelNumber) facebook->LogAppEvent("fb_mobile_tutorial_completion", {}, {});
}

// Reports a purchase, unless the player hasn't paid for it.
void AnalyticsDataDispatcherFB::OnPurchaseCurrencySucceeded(const Args<AnalyticsIAPData>& e) {
    const AnalyticsIAPData& data = *e.eventData;
    const auto price = data.GetItemPrice();
    for (const auto& isUnpaid : {data.GetIsPromo(), data.GetIsPurchaseRestoration(), data.GetIsTestPurchase()}) {
        if (isUnpaid.value_or(false)) return;
    }
    if (!price) return;
    AnalyticsData parameters = e.player.progressData;
    parameters.ExtendDataBy(data);
    facebook->LogPurchase(static_cast<float>(price->ToDouble()), data.GetCurrency().value_or(""),
                          parameters.GetDataDict());
}

// Facebook counts the players who have opened a push notification of one of its campaigns.
void AnalyticsDataDispatcherFB::OnOpenedFromPushNotification(const Args<AnalyticsNotificationData>& e) {
    const std::string campaign = e.eventData->GetFb_push_campaign().value_or("");
    if (campaign.empty()) return;
    AnalyticsDict parameters;
    parameters["fb_push_campaign"] = campaign;
    facebook->LogAppEvent("fb_mobile_push_opened", {}, parameters);
}

}  // namespace Corvex::AnalyticsDataDispatching
