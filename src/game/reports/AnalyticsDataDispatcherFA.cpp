#include "game/reports/AnalyticsDataDispatcherFA.h"

#include <charconv>
#include <cmath>

#include "engine/core/Barrier.h"
#include "engine/core/Enum.h"
#include "engine/core/Strings.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Platform.h"
#include "game/accounts/links/DeeplinkHelper.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/LoggerCrashlytics.h"
#include "game/reports/VantorAnalyticsHelper.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/widgets/layout/ResolutionHelper.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using Engine::Json;
using Parameters = IFirebase::Parameters;

constexpr const char* HighValueBaseProductId = "storeGold1000";   // more expensive purchases are reported as HighValuePurchase
constexpr std::chrono::seconds cacheExpirationInTests(10);

// Converts the values to text. Missing and blank values are left out.
Parameters MakeTexts(std::initializer_list<std::pair<const char*, AnalyticsValue>> values) {
    Parameters parameters;
    for (auto& [name, value] : values) {
        if (std::string text = value.ToText(); !Engine::Trim(text).empty()) parameters.emplace_back(name, std::move(text));
    }
    return parameters;
}

struct Prediction {
    std::string name;
    double max;   // in percent
};

double ParseNumber(std::string_view text) {
    double number = 0;
    const char* textEnd = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data(), textEnd, number);
    if (error != std::errc() || end != textEnd) throw std::invalid_argument("not a number: " + std::string(text));
    return number;
}

// Firebase predicts what the player will do, for example whether they will stop playing ("churn"). The key "predict_churn_10_30" is
// true if the player's percentile is between 10 and 30.
//
// Returns the name and the upper end of the range, in this example "churn" and 30. If the key has no name, as in "predict_10_30",
// the name is "predict".
Prediction ParsePrediction(const std::string& key) {
    const auto parts = Engine::Split(key, '_');
    const std::size_t count = parts.size();
    if (count != 3 && count != 4) throw std::out_of_range("invalid prediction key: " + key);
    const auto name = parts[count - 3], lowerBound = parts[count - 2], upperBound = parts[count - 1];
    ParseNumber(lowerBound);   // throws an exception if the key is malformed
    return {std::string(name), ParseNumber(upperBound)};
}

// Returns the number of the prediction with this name. If the list doesn't have it yet, adds it without a number.
std::optional<double>& FindOrAdd(AnalyticsDataDispatcherFA::Percentiles& percentiles, const std::string& name) {
    for (auto& [existingName, percentile] : percentiles) {
        if (existingName == name) return percentile;
    }
    return percentiles.emplace_back(name, std::nullopt).second;
}

// Returns false if the product was free in a promotion, if the player had bought it before and only gets it back, or if the
// purchase was a test.
bool IsPaid(const AnalyticsIAPData& data) {
    const bool isPromotion = data.GetIsPromo().value_or(false);
    const bool isRestoration = data.GetIsPurchaseRestoration().value_or(false);
    const bool isTest = data.GetIsTestPurchase().value_or(false);
    return !isPromotion && !isRestoration && !isTest;
}

}  // namespace

float AnalyticsDataDispatcherFA::GetDeviceDiagonalSizeInInches() {
    return glm::length(Engine::Screen::GetSize()) / ResolutionHelper::GetDPI();
}

// --- Start

// Returns a callback that calls `then` on the main thread, in a later frame. If this object no longer exists in that
// frame, nothing happens.
template <class... T>
std::function<void(T...)> AnalyticsDataDispatcherFA::OnMainThread(void (AnalyticsDataDispatcherFA::*then)(T...)) {
    return [weak = weak_from_this(), then](T... answer) {
        MainThreadDispatcher::Enqueue([=] {
            const auto self = weak.lock();
            if (self) Engine::Guard([&] { (self.get()->*then)(answer...); }, "in a Firebase callback");
        });
    };
}

void AnalyticsDataDispatcherFA::Start() {
    firebase->CheckDependencies(OnMainThread(&AnalyticsDataDispatcherFA::InitializeFirebase));
    isStarting = true;   // until InitializeFirebase() runs, which is always in a later frame
}

// Firebase first checks whether it can work on this device. If it can, `problem` is empty. Then this function starts crash reports,
// analytics, the remote configuration and push notifications.
void AnalyticsDataDispatcherFA::InitializeFirebase(std::string problem) {
    isStarting = false;
    if (!problem.empty()) {
        return Logger::Log(Logger::LogCode::FirebaseDependenciesMissing, "Could not resolve all Firebase dependencies", problem);
    }
    const std::string playerId = DataFramework::Get<PlayerIdHelper>()->GetPlayerId();
    if (ICrashReporter::instance) {
        const DeploymentStage stage = CredentialsObject::GetData().GetDeployment();
        ICrashReporter::instance->SetCustomKey("Environment", Engine::ToName(stage));
        ICrashReporter::instance->EnableCollection();
        ICrashReporter::instance->SetUserId(playerId);
    }
    Logger::AddLogger(std::make_shared<LoggerCrashlytics>());
    firebase->EnableCollection();
    firebase->SetUserId(playerId);
    RegisterOnEvents();
    InvokeMissingEvents();   // catches up on the events from before Firebase has started
    FetchRemoteConfig();
    firebase->linkReceived = OnMainThread(&AnalyticsDataDispatcherFA::OnDynamicLinkReceived);
    firebase->tokenReceived = OnMainThread(&AnalyticsDataDispatcherFA::OnTokenReceived);
}

// Subscribes to everything in the game that is reported to Firebase. Called when Firebase has started. The caller then also passes
// the events from before that to this object.
void AnalyticsDataDispatcherFA::RegisterOnEvents() {
    using FA = AnalyticsDataDispatcherFA;
    AnalyticsDataDispatcher& analytics = GetAnalytics();
    analytics.onLevelStarted.Add<&FA::OnLevelStarted>(this);
    analytics.onLevelWon.Add<&FA::OnLevelWon>(this);
    analytics.onApplicationFocused.Add<&FA::OnApplicationFocused>(this);
    analytics.onPurchaseCurrencyAttempting.Add<&FA::OnPurchaseCurrencyAttempting>(this);
    analytics.onPurchaseCurrencySucceeded.Add<&FA::OnPurchaseCurrencySucceeded>(this);
    analytics.onAppRated.Add<&FA::OnAppRated>(this);
    analytics.onItemReceived.Add<&FA::OnItemReceived>(this);
    analytics.onFBFriendsInvited.Add<&FA::OnFBFriendsInvited>(this);
    analytics.onThirdPartyLoginSucceeded.Add<&FA::OnThirdPartyLoginSucceeded>(this);
    analytics.onAdShowAttempt.Add<&FA::OnAdShowAttempt>(this);
    analytics.onAdOpening.Add<&FA::OnAdOpening>(this);
    analytics.onAdRewarded.Add<&FA::OnAdRewarded>(this);
    analytics.onAdClosed.Add<&FA::OnAdClosed>(this);
    analytics.onAdPaid.Add<&FA::OnAdPaid>(this);
    analytics.onAdjustAttributionChanged.Add<&FA::OnAdjustAttributionChanged>(this);
}

// Called when Firebase has a new token for this device, which is its address for push notifications. The token has two parts,
// "application:device". It can also be blank. Then the device has no token any more, and the saved one must be cleared.
void AnalyticsDataDispatcherFA::OnTokenReceived(std::string token) {
    const bool isBlank = Engine::Trim(token).empty();
    const bool hasTwoParts = Engine::Split(token, ':').size() == 2;
    if (!isBlank) Assertions::Assert::IsTrue(hasTwoParts, "split.Length == 2");
    const std::string deviceToken = hasTwoParts ? token.substr(token.find(':') + 1) : token;
    GetAnalytics().HandleDeviceToken(token, deviceToken);   // saves both
}

void AnalyticsDataDispatcherFA::OnDynamicLinkReceived(std::string url) {
    Engine::Log::Warning("[Firebase] Received Dynamic Link: ${}", url);
    DataFramework::Get<DeeplinkHelper>()->OpenDeeplinkURL(url);
}

// --- Remote configuration

void AnalyticsDataDispatcherFA::FetchRemoteConfig() {
    const bool isProduction = CredentialsObject::GetData().IsProduction();
    firebase->Fetch(isProduction ? std::nullopt : std::optional(cacheExpirationInTests),
                    OnMainThread(&AnalyticsDataDispatcherFA::Activate));
}

void AnalyticsDataDispatcherFA::Activate() {
    firebase->Activate(OnMainThread(&AnalyticsDataDispatcherFA::TakeOverRemoteConfig));
}

// Called when the game has loaded its remote configuration from Firebase. This is a list of values for this player. Some of them
// predict what the player will do, for example whether they will stop playing. The game passes the list on to the backend and to
// other analytics services.
void AnalyticsDataDispatcherFA::TakeOverRemoteConfig(bool isNew) {
    if (!isNew) return;   // the values are the same as last time
    LogConfiguredEvents();   // the list can also contain events that the game must report to Firebase
    const Json values = ReadRemoteConfig();
    AnalyticsDataDispatcher& analytics = GetAnalytics();
    analytics.SetFirebaseRemoteConfigJson(values);   // the game adds them to its calls to the backend
    TakeOverPredictions();
    analytics.FireFirebaseRemoteConfigChanged(AnalyticsJsonData(values, "firebaseRemoteConfig"));
}

// For each key of the remote configuration that begins with "event_", the game logs an event with this name and the key's value.
void AnalyticsDataDispatcherFA::LogConfiguredEvents() {
    for (const std::string& key : firebase->GetKeys()) {
        if (key.starts_with("event_")) firebase->LogEvent(key, {{"active", firebase->GetText(key)}});
    }
}

// Firebase has a list of values for this player, the remote configuration. Returns it as JSON for the backend and for analytics.
Json AnalyticsDataDispatcherFA::ReadRemoteConfig() const {
    const bool isProduction = CredentialsObject::GetData().IsProduction();
    std::vector<std::string> keys = firebase->GetKeys();
    if (isProduction) std::erase_if(keys, [](const std::string& key) { return key.starts_with("test_"); });
    Json values = Json::object();
    for (const std::string& key : keys) values[key] = firebase->GetText(key);

    // Some predictions about the player are percentiles. Firebase only tells in which range each of them is, with several keys that
    // are true or false. Add the percentiles as numbers, too.
    const auto isTrue = [this](const std::string& key) { return firebase->IsTrue(key); };
    for (auto& [name, percentile] : GetFirebasePercentiles(keys, isTrue)) {
        values["prediction_" + name] = percentile ? Json(*percentile) : Json();
    }
    return values;
}

// Firebase predicts what the player will do, for example whether they will stop playing. Some of these predictions are only true or
// false. Saves them with the player's settings, and sends them to the backend.
void AnalyticsDataDispatcherFA::TakeOverPredictions() {
    Json predictions = Json::object();
    for (const std::string& key : firebase->GetKeys()) {
        // Keys with "predict_" are for another kind of predictions: ReadRemoteConfig() converts them to percentiles.
        if (key.starts_with("prediction_")) predictions[key] = firebase->IsTrue(key);
    }
    GetPlayer().GetSettings().GetPredictions().SetFromJsonData(predictions);
    DataFramework::Get<AWSCognitoLambda>()->SetPredictionsAsync(predictions, {});
}

// Firebase predicts what the player will do, for example whether they will stop playing ("churn"). Each prediction has several
// keys, such as "predict_churn_0_10" and "predict_churn_10_30". A key is true if the player's percentile is in this range.
//
// Returns a single number for each prediction: the upper end of the player's range, for example 0.3 for "churn". The number is
// empty if the player is in none of the ranges.
AnalyticsDataDispatcherFA::Percentiles AnalyticsDataDispatcherFA::GetFirebasePercentiles(
    const std::vector<std::string>& keys, const std::function<bool(const std::string& key)>& isTrue) {
    Percentiles percentiles;
    try {
        for (const std::string& key : keys) {
            const bool isPrediction = key.find("predict_") != key.npos;   // the key may begin with "test_predict_"
            if (!isPrediction) continue;
            const auto [name, max] = ParsePrediction(key);
            std::optional<double>& percentile = FindOrAdd(percentiles, name);
            const bool isInRange = isTrue(key) && max >= 0;
            if (isInRange) percentile = std::max(percentile.value_or(0), max / 100);   // ranges may overlap
        }
    } catch (...) {
        Engine::Log::Error("Failed to parse percentiles");
        Engine::Log::WriteException(std::current_exception());
        return {};
    }
    return percentiles;
}

// --- Events

void AnalyticsDataDispatcherFA::OnLevelStarted(const Args<AnalyticsLevelData>& e) {
    firebase->LogEvent("level_started", MakeTexts({{"af_level", e.eventData->GetAbsoluteNumber()}}));
}

// Reports a win. Some levels are milestones, and have an event of their own.
void AnalyticsDataDispatcherFA::OnLevelWon(const Args<AnalyticsLevelData>& e) {
    const auto number = e.eventData->GetAbsoluteNumber();
    firebase->LogEvent("af_level_achieved", MakeTexts({{"af_level", number}, {"af_score", e.eventData->GetScore()}}));
    if (number && AnalyticsDataDispatcher::IsMilestone(*number)) {
        firebase->LogEvent("ReachedLevel_" + std::to_string(*number), {});
    }
}

void AnalyticsDataDispatcherFA::OnApplicationFocused(const Args<AnalyticsFocusData>& e) {
    if (!e.eventData->GetIsFocused().value_or(false)) return;
    firebase->LogEvent("app_open", {});
    FetchRemoteConfig();
}

// Called when the player wants to buy something, before they pay. Reports the product to Firebase. Many of the game's events and
// parameters there have names that begin with "af_".
void AnalyticsDataDispatcherFA::OnPurchaseCurrencyAttempting(const Args<AnalyticsIAPData>& e) {
    const AnalyticsIAPData& data = *e.eventData;
    firebase->LogEvent("af_initiated_checkout", MakeTexts({{"af_content_id", data.GetProductId()},
                                                           {"af_currency", data.GetCurrency()},
                                                           {"af_quantity", data.GetQuantity()}}));
}

// Called when the player has bought something in the phone's store. Reports the purchase if they have really paid for it. In any
// case, reports the goods that they have got.
void AnalyticsDataDispatcherFA::OnPurchaseCurrencySucceeded(const Args<AnalyticsIAPData>& e) {
    const AnalyticsIAPData& data = *e.eventData;
    if (IsPaid(data)) LogPurchase(data);
    if (!data.GetItemReceivedData()) return;
    countedWithPurchase = data.GetItemReceivedData();   // OnItemReceived() is called for the same goods, and then ignores them
    LogGoods(*countedWithPurchase);
}

// Reports a purchase. Further events tell whether it is the player's first one, and whether it was expensive.
void AnalyticsDataDispatcherFA::LogPurchase(const AnalyticsIAPData& data) {
    firebase->LogEvent("af_purchase", MakeTexts({{"af_content_id", data.GetProductId()},
                                                 {"af_receipt_id", data.GetTransactionId()},
                                                 {"af_quantity", data.GetQuantity()}}));
    const bool hasPaidBefore = GetPlayer().GetSettings().GetIsPayer();
    if (!hasPaidBefore) firebase->LogEvent("FirstPurchase", {});
    if (!IAPHandler::IsInitialized()) return;   // the prices in the store aren't known yet
    const auto baseProduct = DataFramework::Get<IAPHandler>()->GetProductMeta(HighValueBaseProductId);
    const Decimal price = data.GetItemPrice().value_or(Decimal());
    const bool isExpensive = baseProduct && price.ToDouble() > baseProduct->localizedPrice;
    firebase->LogEvent(isExpensive ? "HighValuePurchase" : "LowValuePurchase", {});
}

void AnalyticsDataDispatcherFA::OnItemReceived(const Args<AnalyticsItemReceivedData>& e) {
    const auto alreadyLogged = std::exchange(countedWithPurchase, nullptr);
    if (alreadyLogged != e.eventData) LogGoods(*e.eventData);
}

// Reports which goods the player got or spent, with one event for each kind. If they have paid for a product with goods, another
// event ("af_spent_credits") tells which product it was.
void AnalyticsDataDispatcherFA::LogGoods(const AnalyticsItemReceivedData& data) {
    for (const auto& change : VantorAnalyticsHelper::GetBalanceChanges(data)) {
        const std::int64_t gained = change.credits - change.debits;   // 0 if the player got as much as they spent
        Parameters parameters = {{"virtual_currency_name", change.resource.resourceId}, {"value", std::abs(gained)}};
        // Firebase wants to know what the player has bought. The game only tells why they spent the goods, for example "BuyHeart".
        if (gained < 0) parameters.emplace_back("item_name", AnalyticsValue(data.GetReason()).ToText());
        firebase->LogEvent(gained > 0 ? "earn_virtual_currency" : "spend_virtual_currency", parameters);
    }
    if (data.GetTotalDebitValue().value_or(0) > 0) {
        firebase->LogEvent("af_spent_credits", MakeTexts({{"af_content_id", data.GetProductId()}}));
    }
}

void AnalyticsDataDispatcherFA::OnAppRated(const Args<AnalyticsRateMeData>&) { firebase->LogEvent("af_rate", {}); }
void AnalyticsDataDispatcherFA::OnFBFriendsInvited(const Args<AnalyticsFriendInviteData>&) {
    firebase->LogEvent("af_invite", {});
}
void AnalyticsDataDispatcherFA::OnThirdPartyLoginSucceeded(const Args<AnalyticsLoginData>& e) {
    if (e.eventData->GetThirdPartyLoginType() == "Facebook") firebase->LogEvent("af_login", {});
}

void AnalyticsDataDispatcherFA::OnAdShowAttempt(const Args<AnalyticsAdData>& e) {
    firebase->LogEvent("af_ad_viewed", MakeTexts({{"af_ad_format", e.eventData->GetType()}}));
    LogAd(*e.eventData, "ShowAttempt");
}

void AnalyticsDataDispatcherFA::LogAd(const AnalyticsAdData& data, const char* type) {
    firebase->LogEvent("ad_event", MakeTexts({{"ad_event_type", type},
                                              {"ad_type", data.GetType()},
                                              {"ad_mediator_name", data.GetClassName()}}));
}

// Reports the revenue from an ad, in millionths of the currency and as a decimal number.
void AnalyticsDataDispatcherFA::OnAdPaid(const Args<AnalyticsAdData>& e) {
    const AnalyticsAdData& data = *e.eventData;
    Parameters parameters;
    if (const auto micros = data.GetValue()) {
        parameters = {{"valuemicros", *micros}, {"value", static_cast<double>(*micros) / 1'000'000}};
    }
    std::ranges::move(MakeTexts({{"currency", data.GetCurrencyCode()},
                                 {"precision", data.GetPrecision()},
                                 {"adunitid", data.GetUnitId()},
                                 {"network", data.GetClassName()}}),   // the game's ad service has a class for each ad network
                      std::back_inserter(parameters));
    firebase->LogEvent("ad_revenue", parameters);
}

// Reports to Firebase what Adjust knows about the ad campaign that has brought the player to the game. The name of a campaign's
// tracker contains its objective. The report only distinguishes "MAI" from all other objectives.
void AnalyticsDataDispatcherFA::OnAdjustAttributionChanged(const Args<AnalyticsJsonData>& e) {
    const Json& attribution = e.eventData->GetData();
    Parameters parameters = {{"country", Engine::Platform::GetCulture()}};
    if (e.eventData->IsReadable()) {
        for (auto& [name, value] : attribution.items()) {
            const std::string text = value.is_string() ? value.get<std::string>() : value.is_null() ? "" : value.dump();
            if (!Engine::Trim(text).empty()) parameters.emplace_back(name, text);
        }
        const bool isMai =
            attribution.contains("trackerName") && attribution["trackerName"].dump().find("-MAI_") != std::string::npos;
        parameters.emplace_back("ua_objective", isMai ? "MAI" : "OTHER");
    }
    firebase->LogEvent("adjust_attribution", parameters);
}

}  // namespace Corvex::AnalyticsDataDispatching
