#pragma once

#include "game/foundation/settings/SettingTimestamp.h"
#include "game/foundation/settings/SettingsGenericList.h"
#include "game/state/trees/PromisedBundle.h"

namespace Corvex {

// A purchase that has started in the store, but that the game hasn't granted yet.
class PendingPurchaseSetting : public IndexedSetting {
public:
    PendingPurchaseSetting() {
        AddSettings(bundleId, bonusBundleIds, productId, originalSku, goldFactor, placement, offerNumericId,
                    offerVariantId, offerType, goldValue, purchaseFlowUUID, promised, payableUntil);
    }

    PROPERTY(std::string, BundleId, bundleId)
    const std::vector<std::string>& GetBonusBundleIds() const { return bonusBundleIds.GetList(); }
    void SetBonusBundleIds(const std::vector<std::string>& ids) { bonusBundleIds.SetFromList(ids); }
    // The player has ordered something in the phone's store, and the game remembers the details until the payment arrives. Each
    // PROPERTY declares two functions for one detail, such as GetProductId() and SetProductId().
    PROPERTY(std::string, ProductId, productId)                 // the product's ID in the game
    PROPERTY(std::string, OriginalSku, originalSku)             // the product's ID in the store
    PROPERTY(double, GoldFactor, goldFactor)                    // multiplies the gold that the player gets from the piggy bank
    PROPERTY(std::string, Placement, placement)                 // where the player has tapped the product, for analytics
    PROPERTY(int, OfferNumericId, offerNumericId)               // the offer that contains the product, or -1
    PROPERTY(int, OfferVariantId, offerVariantId)               // distinguishes offers with the same OfferNumericId
    PROPERTY(int, OfferType, offerType)                         // a number of the enum Corvex::OfferType
    PROPERTY(int, GoldValue, goldValue)                         // if not 0, replaces the gold in the bundle
    PROPERTY(std::string, PurchaseFlowUUID, purchaseFlowUUID)   // connects all reports about this purchase
    // All goods that the player was promised when they ordered. They get exactly these, even if the configuration changes.
    PromisedBundle& GetPromised() { return promised; }
    const PromisedBundle& GetPromised() const { return promised; }
    void ExpectPayment() { payableUntil.SetSecondsLeft(maxPaymentTime.count()); }
    // True while a payment is expected. A later payment is still accepted.
    bool MayBePaid() const { return payableUntil.GetSecondsLeft(maxPaymentTime) > 0; }

    bool IsModified() const override { return bundleId.IsModified() || IndexedSetting::IsModified(); }

private:
    static constexpr Deadline::Seconds maxPaymentTime = std::chrono::days(7);   // long enough for payments in cash at a shop

    Setting<std::string> bundleId{"bundleId", ""};
    SettingsGenericList<std::string> bonusBundleIds{"bonusBundleIds"};
    Setting<std::string> productId{"productId", ""};
    Setting<std::string> originalSku{"originalSku", ""};
    Setting<double> goldFactor{"goldFactor", 0};
    Setting<std::string> placement{"placement", ""};
    Setting<int> offerNumericId{"offerNumericId", -1};
    Setting<int> offerVariantId{"offerVariantId", 1};
    Setting<int> offerType{"offerType", 0};
    Setting<int> goldValue{"goldValue", 0};
    Setting<std::string> purchaseFlowUUID{"purchaseFlowUUID", ""};
    PromisedBundle promised{"promised", {}};   // all goods of the purchase, including gold and bonuses
    SettingTimestamp payableUntil{"payableUntil", 0};
};

}  // namespace Corvex
