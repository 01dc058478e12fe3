#include "game/reports/AnalyticsDataDispatcherAJ.h"

#include "engine/core/Barrier.h"
#include "engine/platform/Platform.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

// The 5th rewarded ad that the player watches on a day is also reported as an event of its own.
constexpr int reportedAdNumber = 5;

// Returns an error text if the credentials are incomplete, and null otherwise. `applicationCd` is the publisher's number for the
// game in a store.
const char* FindMissing(const AdjustCredentials& credentials) {
    if (credentials.appToken.empty()) return "Adjust's appToken is not assigned.";
    if (credentials.platforms.android.applicationCd.empty()) return "Adjust's applicationCd is not assigned.";
    if (credentials.platforms.android.appSecret.secretId == 0) return "Adjust's appSecret is not assigned.";
    return nullptr;
}

}  // namespace

// Starts Adjust, a service that finds out which ad has brought the player to the game (the "attribution"). Its answer can arrive
// much later. The game also reports to Adjust what these players do, for example that they buy something.
void AnalyticsDataDispatcherAJ::StartAdjust() {
    const JsonCredentials& credentials = CredentialsObject::GetData();
    const AdjustCredentials& adjustCredentials = credentials.adjustDefault;
    if (const char* missing = FindMissing(adjustCredentials)) return Engine::Log::Warning("{}", missing);
    eventTokens = adjustCredentials.eventTokens;   // Adjust has a code for each kind of event
    AddSessionParameters(adjustCredentials.platforms.android);
    adjust->Start({.appToken = adjustCredentials.appToken,
                   .isProduction = credentials.IsProduction(),
                   .appSecret = adjustCredentials.platforms.android.appSecret,
                   .facebookAppId = credentials.facebookAppId,
                   .attributionChanged = [weak = weak_from_this()](const Engine::Json& attribution) {
                       MainThreadDispatcher::Enqueue([=] {
                           const auto self = weak.lock();
                           if (self) Engine::Guard([&] { self->OnAttributionChanged(attribution); }, "in an Adjust callback");
                       });
                   }});
    RegisterOnEvents();
    InvokeMissingEvents();   // catches up on the events from before Adjust has started
    UpdateAttribution(adjust->GetAttribution());
}

// Tells Adjust all ids of the player and their device. Adjust adds them to everything that it reports.
void AnalyticsDataDispatcherAJ::AddSessionParameters(const AdjustCredentials::AdjustPlatform& platform) {
    const auto* configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    const std::pair<const char*, std::string> parameters[] = {
        {"vn_android_id", Engine::Platform::GetDeviceId()},
        {"application_cd", platform.applicationCd},
        {"cognitoId", DataFramework::Get<PlayerIdHelper>()->GetPlayerId()},   // the player's id on this device
        {"linkedCognitoId", configuration ? configuration->myLinkedCognitoId : ""},   // their id on all devices
        {"orbix", Vantor::OrbixSdk::OrbixService::GetService().GetOrbix()},   // the id by which all services recognize this device
    };
    for (auto& [name, value] : parameters) {
        if (!value.empty()) adjust->AddSessionParameter(name, value);
    }
}

// Adjust finds out which ads bring players to the game, and what these players do in it. For that, the game reports these events to
// Adjust.
void AnalyticsDataDispatcherAJ::RegisterOnEvents() {
    using AJ = AnalyticsDataDispatcherAJ;
    AnalyticsDataDispatcher& analytics = GetAnalytics();
    analytics.onApplicationFocused.Add<&AJ::OnApplicationFocusChanged>(this);
    analytics.onLevelWon.Add<&AJ::OnLevelWon>(this);
    analytics.onAdShowAttempt.Add<&AJ::OnAdShowAttempt>(this);
    analytics.onAdRewarded.Add<&AJ::OnAdRewarded>(this);
    analytics.onAppRated.Add<&AJ::OnAppRated>(this);
    analytics.onLevelStarted.Add<&AJ::OnLevelStarted>(this);
    analytics.onThirdPartyLoginSucceeded.Add<&AJ::OnThirdPartyLoginSucceeded>(this);
    analytics.onLevelLost.Add<&AJ::OnLevelLost>(this);
    analytics.onPurchaseCurrencySucceeded.Add<&AJ::OnPurchase>(this);
}

void AnalyticsDataDispatcherAJ::FireEvent(const std::string& name) {
    const auto found = eventTokens.find(name);
    if (found == eventTokens.end()) return Engine::Log::Warning("Adjust: No eventToken for {} found!", name);
    adjust->TrackEvent(found->second);
}

void AnalyticsDataDispatcherAJ::OnAttributionChanged(Engine::Json attribution) {
    UpdateAttribution(attribution);
    GetAnalytics().FireAdjustAttributionChanged(AnalyticsJsonData(std::move(attribution), "adjustAttribution"));
}

void AnalyticsDataDispatcherAJ::OnApplicationFocusChanged(const Args<AnalyticsFocusData>& e) {
    if (e.eventData->GetIsFocused().value_or(false)) UpdateAttribution(adjust->GetAttribution());
}

void AnalyticsDataDispatcherAJ::OnLevelWon(const Args<AnalyticsLevelData>& e) {
    FireEvent("LevelAchieved");
    const auto number = e.eventData->GetAbsoluteNumber();
    if (number && AnalyticsDataDispatcher::IsMilestone(*number)) FireEvent("ReachedLevel_" + std::to_string(*number));
}

void AnalyticsDataDispatcherAJ::OnAdShowAttempt(const Args<AnalyticsAdData>& e) {
    if (e.eventData->GetType() == "Interstitial") FireEvent("InterstitialAdViewed");
}

void AnalyticsDataDispatcherAJ::OnAdRewarded(const Args<AnalyticsAdData>&) {
    const int watchedToday = GetPlayer().GetProgress().CountRewardedAd();   // only counts the ad, which is already over
    if (watchedToday == reportedAdNumber) FireEvent("5thRVAdWatched");
    FireEvent("RewardedAdViewed");
}

void AnalyticsDataDispatcherAJ::OnAppRated(const Args<AnalyticsRateMeData>& e) {
    if (e.eventData->GetStars().value_or(0) > 4) FireEvent("RateMe_5");
}

void AnalyticsDataDispatcherAJ::OnLevelStarted(const Args<AnalyticsLevelData>&) { FireEvent("LevelStarted"); }

void AnalyticsDataDispatcherAJ::OnThirdPartyLoginSucceeded(const Args<AnalyticsLoginData>& e) {
    if (e.eventData->GetThirdPartyLoginType() == "Facebook") FireEvent("FacebookLogin");
}

void AnalyticsDataDispatcherAJ::OnLevelLost(const Args<AnalyticsLevelData>& e) {
    if (e.eventData->GetPlayedTileSetEventId() == 0) FireEvent("HeartUsed");
}

// Called when the player has bought something in the phone's store. Reports the purchase to Adjust, even if the product was free in
// a promotion.
void AnalyticsDataDispatcherAJ::OnPurchase(const Args<AnalyticsIAPData>& e) {
    const bool isTest = e.eventData->GetIsTestPurchase().value_or(false);
    const bool isRestoration = e.eventData->GetIsPurchaseRestoration().value_or(false);   // they only get back what they had bought
    if (isTest || isRestoration) return;
    const bool hasPaidBefore = GetPlayer().GetSettings().GetIsPayer();
    if (!hasPaidBefore) FireEvent("FirstPurchase");
    FireEvent("Purchase");
}

}  // namespace Corvex::AnalyticsDataDispatching
