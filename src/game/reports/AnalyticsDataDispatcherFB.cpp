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

// Reports how far the player has come, if the level that they have won is the last one before their next level. Other levels are
// older: the player has only won them again.
void AnalyticsDataDispatcherFB::OnLevelWon(const Args<AnalyticsLevelData>& e) {
    const auto wonNumber = e.eventData->GetAbsoluteNumber();   // the first level has number 1
    // The player's next level has an index, which counts from 0. So the same value is the number of the level before it.
    const auto numberBeforeNextLevel = e.player.progressData.GetLevelIndex();
    if (wonNumber == numberBeforeNextLevel) {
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
