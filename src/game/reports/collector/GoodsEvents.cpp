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

// Adds the store's receipt to the event. If the receipt can't be parsed, only its size is logged, because receipts are secret.
void AddReceipt(Transaction& event, const std::string& payload) {
    const StoreTypes store = AWSCognitoLambda::GetStoreType();
    if (payload.empty()) return;
    if (store == StoreTypes::AppleAppStore) {
        event.appleReceipt = AppleReceipt{payload};
        return;
    }
    const Engine::Json receipt = Engine::Json::parse(payload, nullptr, false);
    const auto read = [&](const char* key) {
        const bool hasText = receipt.is_object() && receipt.contains(key) && receipt[key].is_string();
        return hasText ? receipt[key].get<std::string>() : "";
    };
    bool isReadable = true;
    if (store == StoreTypes::GooglePlayStore) {
        const GoogleReceipt google{.receipt = read("json"), .signature = read("signature")};
        isReadable = !google.receipt.empty();
        if (isReadable) event.googleReceipt = google;
    } else if (store == StoreTypes::AmazonAppStore) {
        const AmazonReceipt amazon{.user = read("userId"), .receipt = read("receiptId")};
        isReadable = !amazon.receipt.empty();
        if (isReadable) event.amazonReceipt = amazon;
    }
    if (!isReadable) {
        Logger::Log(Logger::LogCode::ReceiptParseFail, fmt::format("can't parse a receipt of {} bytes", payload.size()));
    }
}

// Reports which goods the player got or spent, and why.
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
    for (auto& [key, value] : VantorAnalyticsHelper::GetValueChanges(data)) entries.Text(key, value);
    if (action == Action::BuyWithIAP || action == Action::BuyWithGameCurrency) event.productBundleId = data.GetProductId();
    if ((action == Action::Bonus || action == Action::AdsBonus) && data.GetReason()) {
        event.reasonForBonus = Engine::ToName(*data.GetReason());
    }
    entries.MergeAll(e.player, data);
    event.senderId = data.GetSenderId();
    event.transactionUUID = data.GetTransactionUUID();
    Send(event);
}

// Reports a purchase. The purchased goods are reported later, with the ID of this event.
void OnPurchaseCurrencySucceeded(const AnalyticsEventArgs<AnalyticsIAPData>& e) {
    const AnalyticsIAPData& data = *e.eventData;
    const PlayerState state = GetPlayerState();
    const auto offerId = data.GetOfferId();
    const Engine::Json bundle = {{"productId", data.GetProductId().value_or("")},
                                 {"bundleId", data.GetBundleId().value_or("")},
                                 {"offerId", offerId ? Engine::Json(*offerId) : Engine::Json()}};
    Transaction event{
        .storeTransactionId = data.GetTransactionId(),
        .productId = data.GetStoreSpecificId(),
        .extendedPriceThousandth = ToThousandths(data.GetItemPrice()),
        .isoCurrencyCode = VantorAnalyticsHelper::GetCurrencyType(data.GetCurrency().value_or("")),
        .environment =
            data.GetIsTestPurchase().value_or(false) ? ExecutionEnvironment::Development : ExecutionEnvironment::Production,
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
    if (data.GetItemReceivedData()) data.GetItemReceivedData()->SetTransactionUUID(uuid);
}

}  // namespace

void SubscribeGoods(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink) {
    analytics.onItemReceived.Add<&OnItemReceived>(sink);
    analytics.onPurchaseCurrencySucceeded.Add<&OnPurchaseCurrencySucceeded>(sink);
}

}  // namespace Corvex::AnalyticsDataDispatching
