#pragma once

#include "game/analytics/records/AnalyticsItemReceivedData.h"

namespace Corvex::AnalyticsDataDispatching {

// A purchase with real money.
struct AnalyticsIAPData : AnalyticsData {
    const std::shared_ptr<AnalyticsItemReceivedData>& GetItemReceivedData() const { return itemReceivedData; }
    // Sets which goods the player got for the purchase, and copies their amounts into this record.
    void SetItemReceivedData(std::shared_ptr<AnalyticsItemReceivedData> data) {
        itemReceivedData = std::move(data);
        for (const auto& [key, value] : itemReceivedData->GetDataDict()) {
            const bool isAmount = key.find("Credit") != key.npos || key.find("Debit") != key.npos;   // such as "goldCredit"
            if (isAmount) GetDataDict()[key] = value;
        }
    }

    KEYED(std::string, Currency, "iap.currency")
    KEYED(Decimal, ItemPrice, "iap.itemPrice")
    KEYED(int, Quantity, "iap.quantity")
    KEYED(std::string, ItemPriceFormatted, "iap.itemPriceFormatted")
    KEYED(std::string, ProductId, "iap.productId")
    KEYED(std::string, BundleId, "iap.bundleId")
    KEYED(std::string, BonusBundleIds, "iap.bonusBundleIds")
    KEYED(std::string, StoreSpecificId, "iap.storeSpecificId")
    KEYED(std::string, OriginalStoreSpecificId, "iap.originalStoreSpecificId")
    KEYED(std::string, TransactionId, "iap.transactionId")
    KEYED(std::string, ErrorCode, "iap.errorCode")
    KEYED(bool, IsPurchaseRestoration, "iap.isPurchaseRestoration")
    KEYED(bool, IsTestPurchase, "iap.isTestPurchase")
    KEYED(bool, IsPromo, "iap.isPromo")
    KEYED(std::string, ProductType, "iap.productType")
    KEYED(int, Tier, "iap.tier")
    KEYED(std::string, Payload, "iap.payload")
    KEYED(std::string, Placement, "iap.placement")
    KEYED(int, OfferId, "iap.offer.id")
    KEYED(int, OfferVariantId, "iap.offer.variantId")
    KEYED(std::string, OfferImpressionId, "iap.offer.impressionId")
    KEYED(OfferType, OfferType, "iap.offer.type")
    KEYED(std::string, GiftBoxId, "iap.giftBox.id")
    KEYED(std::string, GiftBoxRecipients, "iap.giftBox.recipients")
    KEYED(std::string, PurchaseFlowUUID, "iap.purchaseFlowUUID")

private:
    std::shared_ptr<AnalyticsItemReceivedData> itemReceivedData;
};

}  // namespace Corvex::AnalyticsDataDispatching
