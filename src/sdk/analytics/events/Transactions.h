#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Collector.h"
#include "sdk/analytics/events/Common.h"
#include "sdk/analytics/events/PlayerState.h"
#include "sdk/analytics/events/Resources.h"

namespace vn::analytics::event {

enum class ExecutionEnvironment { Development, QA, Staging, Production, Unknown };
enum class AppleSubscriptionNotificationType { InitialBuy, Cancel, Renewal, InteractiveRenewal, DidChangeRenewalPref };
enum class CurrencyType {
    USD, EUR, GBP, AUD, NZD, INR, CAD, CNY, JPY, MXN, CHF, ZAR, AED, AFN, ALL, AMD, ANG, AOA, ARS, AWG, AZN, BAM, BBD,
    BDT, BGN, BHD, BIF, BMD, BND, BOB, BRL, BSD, BTN, BWP, BYR, BZD, CDF, CLP, COP, CRC, CUP, CVE, CZK, DJF, DKK, DOP,
    DZD, ECS, EGP, ERN, ETB, FJD, FKP, GEL, GGP, GHS, GIP, GMD, GNF, GWP, GYD, HKD, HNL, HRK, HTG, HUF, IDR, ILS, IQD,
    IRR, ISK, JMD, JOD, KES, KGS, KHR, KMF, KPW, KRW, KWD, KYD, KZT, LAK, LBP, LKR, LRD, LSL, LTL, LVL, LYD, MAD, MDL,
    MGF, MKD, MMK, MNT, MOP, MRO, MUR, MVR, MWK, MYR, MZN, NAD, NGN, NIO, NOK, NPR, OMR, PAB, PEN, PGK, PHP, PKR, PLN,
    PYG, QAR, QTQ, RON, RSD, RUB, RWF, SAR, SBD, SCR, SDG, SEK, SGD, SHP, SLL, SOS, SRD, SSP, STD, SVC, SYP, SZL, THB,
    TJS, TMT, TND, TOP, TRY, TTD, TWD, TZS, UAH, UGX, UYU, UZS, VEF, VND, VUV, WST, XAF, XCD, XOF, XPF, YER, ZMW, ZWD,
    Unknown
};

struct AppleReceipt {
    std::string receipt;
};

struct GoogleReceipt {
    std::string receipt;
    std::string signature;
};

struct AmazonReceipt {
    std::string user;
    std::string receipt;
};

struct FacebookReceipt {
    std::string signedRequest;
};

struct SamsungReceipt {
    std::string purchaseId;
};

struct FlexionReceipt {
    std::string receipt;
    std::string signature;
    std::optional<std::string> submarket;
};

// A purchase with real money.
struct Transaction {
    static constexpr int schemaId = 1250;

    EventHeader header;
    std::optional<std::string> storeTransactionId;
    std::optional<AppleReceipt> appleReceipt;
    std::optional<GoogleReceipt> googleReceipt;
    std::optional<AmazonReceipt> amazonReceipt;
    std::optional<FacebookReceipt> facebookReceipt;
    std::optional<SamsungReceipt> samsungReceipt;
    std::optional<FlexionReceipt> flexionReceipt;
    std::optional<std::string> productId;
    std::optional<std::int32_t> extendedPriceThousandth;
    std::optional<CurrencyType> isoCurrencyCode;
    std::optional<std::string> isoCountryCode;
    std::optional<std::vector<BalanceChange>> productDetails;
    std::optional<GameBalances> balances;
    std::optional<PlayerState> playerState;
    std::optional<bool> isValid;
    std::optional<std::int64_t> validatedAt;
    std::optional<ExecutionEnvironment> environment;
    std::optional<std::string> productBundleId;
    std::optional<Identifier> advertisingId;
};

struct AppleReceiptInfo {
    static constexpr bool isInternal = true;

    std::int32_t quantity = 0;
    std::string transactionId;
    std::string originalTransactionId;
    std::int64_t purchaseDate = 0;
    std::int64_t originalPurchaseDate = 0;
    std::optional<std::int64_t> expiresDate;
    std::optional<std::int32_t> expirationIntent;
    std::optional<std::int32_t> isInBillingRetryPeriod;
    bool isTrialPeriod = false;
    bool isInIntroOfferPeriod = false;
    std::optional<std::int64_t> cancellationDate;
    std::optional<std::int32_t> cancellationReason;
    std::optional<std::string> appItemId;
    std::optional<std::string> externalVersionIdentifier;
    std::string webOrderLineItemId;
    std::optional<std::int32_t> autoRenewStatus;
    std::optional<std::string> autoRenewProductId;
    std::optional<std::int32_t> priceConsentStatus;
    std::optional<std::string> bundleId;
    std::optional<std::string> bundleVersion;
    std::optional<std::string> productId;
    std::optional<std::string> uniqueIdentifier;
    std::optional<std::string> uniqueVendorIdentifier;
    std::optional<std::string> itemId;
};

struct AppleSubscriptionNotification {
    static constexpr int schemaId = 1256;
    static constexpr bool isInternal = true;

    Game game;
    std::string environment;
    AppleSubscriptionNotificationType notificationType = {};
    std::string password;
    std::optional<std::string> originalTransactionId;
    std::optional<std::int64_t> cancellationDate;
    std::optional<std::string> webOrderLineItemId;
    std::optional<AvroBytes> latestReceipt;
    std::optional<AppleReceiptInfo> latestReceiptInfo;
    std::optional<AvroBytes> latestExpiredReceipt;
    std::optional<AppleReceiptInfo> latestExpiredReceiptInfo;
    bool autoRenewStatus = false;
    std::optional<std::string> autoRenewAdamId;
    std::string autoRenewProductId;
    std::optional<std::string> expirationIntent;
};

struct GoogleSubscription {
    static constexpr int schemaId = 1257;
    static constexpr bool isInternal = true;

    Game game;
    GooglePubsubMessage message;
    std::string subscription;
};

}  // namespace vn::analytics::event
