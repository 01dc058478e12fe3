#include <cmath>

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/reports/VantorAnalyticsHelper.h"
#include "game/reports/collector/CollectorEvents.h"
#include "game/reports/collector/SdkCallbacks.h"
#include "sdk/analytics/events/Progress.h"
#include "sdk/analytics/events/Transactions.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using namespace vn::analytics::event;

// Converts a price to thousandths, and drops further digits. Returns an empty optional if the result doesn't fit into an int. This
// happens above 2.1 million, for example in Vietnamese dong.
std::optional<int> ToThousandths(const std::optional<Decimal>& price) {
    if (!price) return {};
    double thousandths = static_cast<double>(price->digits) * 1000;
    for (int i = 0; i < price->scale; ++i) thousandths /= 10;
    if (std::abs(thousandths) > std::numeric_limits<int>::max()) return {};
    const double roundingError = thousandths < 0 ? -1e-6 : 1e-6;   // dividing may result in 4989.9999999 instead of 4990
    return static_cast<int>(thousandths + roundingError);
}

// Returns the text with this key, or an empty text if there is none. `receipt` can be any JSON, because it comes from the store.
std::string ReadText(const Engine::Json& receipt, const char* key) {
    const bool hasText = receipt.is_object() && receipt.contains(key) && receipt[key].is_string();
    return hasText ? receipt[key].get<std::string>() : "";
}

// Logs only the size of the receipt, because its content is secret.
void LogUnreadableReceipt(const std::string& payload) {
    Logger::Log(Logger::LogCode::ReceiptParseFail, fmt::format("can't parse a receipt of {} bytes", payload.size()));
}

// When the player buys something, the phone's store sends a receipt (`payload`), which proves the purchase. Adds the receipt to the
// event that reports the purchase. Each store has its own kind of receipt.
void AddReceipt(Transaction& event, const std::string& payload) {
    if (payload.empty()) return;
    switch (AWSCognitoLambda::GetStoreType()) {
        case StoreTypes::AppleAppStore: event.appleReceipt = AppleReceipt{payload}; return;
        case StoreTypes::GooglePlayStore: {
            const Engine::Json receipt = Engine::Json::parse(payload, nullptr, /*allow_exceptions=*/false);
            const GoogleReceipt google{.receipt = ReadText(receipt, "json"), .signature = ReadText(receipt, "signature")};
            if (google.receipt.empty()) return LogUnreadableReceipt(payload);
            event.googleReceipt = google;
            return;
        }
        case StoreTypes::AmazonAppStore: {
            const Engine::Json receipt = Engine::Json::parse(payload, nullptr, /*allow_exceptions=*/false);
            const AmazonReceipt amazon{.user = ReadText(receipt, "userId"), .receipt = ReadText(receipt, "receiptId")};
            if (amazon.receipt.empty()) return LogUnreadableReceipt(payload);
            event.amazonReceipt = amazon;
            return;
        }
        default: return;   // other stores have no receipts that the event could hold
    }
}

// Called when the player gets or spends goods, for example gold. Reports to the publisher's server which goods these are, and why
// the player got or spent them. If a value isn't known, OrDefault() adds 0 or an empty text, and IfPresent() adds nothing.
void OnItemReceived(const AnalyticsEventArgs<AnalyticsItemReceivedData>& e) {
    const AnalyticsItemReceivedData& data = *e.eventData;
    const Action action = data.GetAction();
    vn::analytics::event::ItemAction event{.action = action, .itemDeltas = VantorAnalyticsHelper::GetBalanceChanges(data)};
    Entries entries(event);
    entries.OrDefault("reason", data.GetReason())
        .IfPresent("productId", data.GetProductId())
        .IfPresent("bundleId", data.GetBundleId())
        .OrDefault("reasonGroup", data.GetReasonGroup())
        .OrDefault("useCountInRound", data.GetUseCountInRound())
        .OrDefault("IAPOfflineRecovery", data.GetIsOfflineRecovery())
        .OrDefault("isLevelRetry", data.GetIsLevelRetry())
        .OrDefault("collectablesEventId", data.GetCollectablesEventId())
        .OrDefault("collectablesSetId", data.GetCollectablesSetId())
        .OrDefault("collectablesCompletedSets", data.GetCollectablesCompletedSets())
        .OrDefault("tournamentType", data.GetTournamentType())
        .OrDefault("tournamentId", data.GetTournamentId())
        .OrDefault("tournamentRank", data.GetTournamentRank())
        .OrDefault("totalCreditValue", data.GetTotalCreditValue())
        .OrDefault("totalDebitValue", data.GetTotalDebitValue())
        .IfPresent("leaderboardId", data.GetLeaderboardId())
        .IfPresent("giftBox.id", data.GetGiftBoxId())
        .IfPresent("giftBox.recipients", data.GetGiftBoxRecipients())
        .IfPresent("transactionId", data.GetTransactionId())
        .IfPresent("offfer.id", data.GetOfferId())   // the collector expects this spelling
        .IfPresent("offfer.variantId", data.GetOfferVariantId())
        .IfPresent("offer.impressionId", data.GetOfferImpressionId())
        .IfPresent("offer.type", data.GetOfferType())
        .IfPresent("microEvent.id", data.GetMEId())
        .IfPresent("microEvent.variantId", data.GetMEVariantId())
        .IfPresent("microEvent.impressionId", data.GetMEImpressionId())
        .IfPresent("game.tilesLeft", data.GetTilesLeft())
        .OrDefault("dog.dogAbsLevel", data.GetDogAbsLevel())
        .IfPresent("dog.startTimestamp", data.GetDogStartTimestamp())
        .IfPresent("dog.endTimestamp", data.GetDogEndTimestamp());
    for (auto& [key, value] : VantorAnalyticsHelper::GetValueChanges(data)) entries.Text(key, value);   // the goods' values in gold
    const bool isPurchase = action == Action::BuyWithIAP || action == Action::BuyWithGameCurrency;
    const bool isBonus = action == Action::Bonus || action == Action::AdsBonus;
    if (isPurchase) event.productBundleId = data.GetProductId();
    if (isBonus && data.GetReason()) event.reasonForBonus = Engine::ToName(*data.GetReason());
    entries.MergeAll(e.player, data);   // facts about the player, and the rest of the record
    event.senderId = data.GetSenderId();
    event.transactionUUID = data.GetTransactionUUID();
    Send(event);
}

// Called when the player has bought something in the phone's store. Reports the purchase to the publisher's server, with its price
// and the store's receipt.
void OnPurchaseCurrencySucceeded(const AnalyticsEventArgs<AnalyticsIAPData>& e) {
    const AnalyticsIAPData& data = *e.eventData;
    const PlayerState state = GetPlayerState();   // for example the level that is open
    const auto offerId = data.GetOfferId();
    const Engine::Json bundle = {{"productId", data.GetProductId().value_or("")},
                                 {"bundleId", data.GetBundleId().value_or("")},
                                 {"offerId", offerId ? Engine::Json(*offerId) : Engine::Json()}};
    const bool isTest = data.GetIsTestPurchase().value_or(false);
    Transaction event{
        .storeTransactionId = data.GetTransactionId(),
        .productId = data.GetStoreSpecificId(),
        .extendedPriceThousandth = ToThousandths(data.GetItemPrice()),
        .isoCurrencyCode = VantorAnalyticsHelper::GetCurrencyType(data.GetCurrency().value_or("")),
        .environment = isTest ? ExecutionEnvironment::Development : ExecutionEnvironment::Production,
        .productBundleId = bundle.dump(),
    };
    if (data.GetItemReceivedData()) event.productDetails = VantorAnalyticsHelper::GetBalanceChanges(*data.GetItemReceivedData());
    AddReceipt(event, data.GetPayload().value_or(""));
    Entries(event)
        .IfPresent("max_progress", state.maxProgress)
        .IfPresent("level_id", state.levelId)
        .IfPresent("level_version", state.levelVersion)
        .IfPresent("current_round_uuid", state.currentRoundUUID)
        .IfPresent("offfer.id", offerId)   // the collector expects this spelling
        .IfPresent("offfer.variantId", data.GetOfferVariantId())
        .IfPresent("offer.impressionId", data.GetOfferImpressionId())
        .IfPresent("offer.type", data.GetOfferType())
        .MergeAll(e.player, data);
    const UUID uuid = Send(event);
    // Another event will report the goods that the player has got. With this ID, the server knows to which purchase they belong.
    if (data.GetItemReceivedData()) data.GetItemReceivedData()->SetTransactionUUID(uuid);
}

}  // namespace

void SubscribeGoods(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink) {
    analytics.onItemReceived.Add<&OnItemReceived>(sink);
    analytics.onPurchaseCurrencySucceeded.Add<&OnPurchaseCurrencySucceeded>(sink);
}

}  // namespace Corvex::AnalyticsDataDispatching
