#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/analytics/records/AnalyticsIAPData.h"
#include "game/backend/records/PurchaseResult.h"
#include "game/store/purchases/IStore.h"
#include "game/store/purchases/PurchaseNotes.h"
#include "game/words/OfferType.h"

namespace Corvex {

// Sells for money. What is being bought is noted on the disk before the store is asked for money; what was paid reaches
// the player in one frame and one save, and only then is it confirmed to the store, which reports it again until it is.
// So a kill at any moment neither loses nor doubles anything. Gifts and messages come afterwards.
class IAPHandler : public Engine::Component, public IStorePrices {
public:
    static constexpr double WaitTimeUntilReportingError = 30;   // seconds, in frames: none pass behind the store's own sheet

    struct Order {
        std::vector<std::string> bonusBundleIds;   // that come on top, in the same save, also if the payment takes days
        std::string placement = "NA";
        int offerId = -1;
        int goldValue = 0;            // in place of the bundle's
        bool isPiggy = false;
        int offerVariantId = 1;
        double goldFactor = 0;
        OfferType offerType = OfferType::Standard;
    };
    void BuyProductID(const std::string& bundleId, const Order& order);
    void BuyProductID(const std::string& bundleId) { BuyProductID(bundleId, Order()); }
    void RestoreTransactions();

    static bool IsInitialized() { return isInitialized; }
    const IStore::Product* GetProduct(const std::string& productId) const;   // none while the store isn't there
    std::optional<ProductMetadata> GetProductMeta(const std::string& productId) const override;
    bool HasPrices() const override { return isInitialized; }

    const PendingPurchaseSetting& GetPendingPurchase(const std::string& productId) { return notes.Find(productId); }
    bool MayBePaid(const std::string& productId) const { return notes.MayBePaid(productId); }   // though nothing came yet

    Engine::Event<const Bundle&> purchaseSucceeded;
    Engine::Event<const Bundle*> purchaseFailed;                              // none: it isn't known
    Engine::Event<const IStore::Product*, const PurchaseResult&> purchaseSucceededOffer;
    Engine::Event<const IStore::Product*> purchaseFailedOffer;
    Engine::Event<> initialized;
    Engine::Event<const std::string&> purchaseRestored;                       // the product, once its gift was seen
    Engine::Event<> purchaseUnanswered;   // the store is silent: nobody should wait any longer. What comes is shown by itself.

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    Engine::Routine WaitForServices();
    void Init();
    void OnInitialized();
    void OnInitializeFailed(InitializationFailureReason reason, const std::string& message);

    void FailPurchase(const IStore::Product* product, const Bundle* bundle);
    void OnPurchased(const IStore::Report& report);
    void OnRefused(const IStore::Refusal& refusal);
    void Deliver(const IStore::Report& report, bool isAwaited);
    static std::optional<Bundle> CountInOffer(const PendingPurchaseSetting& pending, const Bundle& bought,
                                              AnalyticsDataDispatching::AnalyticsItemReceivedData& reason);
    void DeliverWhatLackedGoods();
    void Recover(Bundle bundle, AnalyticsDataDispatching::AnalyticsIAPData record);
    static Bundle FindGoods(const PendingPurchaseSetting& pending);
    PurchaseResult GetResult(const IStore::Report& report, const PendingPurchaseSetting& pending);
    void Confirm(const std::string& transactionId);   // as soon as it is on the disk
    void ShowUnawaited(const Bundle& bundle, const std::string& productId, bool isPiggy, bool isRestored);

    AnalyticsDataDispatching::AnalyticsIAPData GenerateIAPEventData(const std::string& productId,
                                                                    const PendingPurchaseSetting& pending,
                                                                    const IStore::Report* report = nullptr);

    static bool isInitialized;
    PurchaseNotes notes;
    double nextInitAt = 0;   // when a store that hasn't answered is asked again
    std::set<std::string> registered;               // products that the store was asked for
    std::map<std::string, double> awaited;          // products whose purchase has begun, and until when a screen waits for it
    std::set<std::string> ordered;                  // in this session, and not yet delivered
    std::vector<std::function<void()>> early;       // what the store says before the player's state is there
    std::vector<IStore::Report> withoutGoods;       // paid, but unknown to the configuration: the next one may know them
    std::set<std::string> unconfirmed;              // delivered, but not yet known to be on the disk
    double nextSaveAt = 0;
};

// Connects to the online services on which the store stands, once, when its object starts.
class InitializeEngineServices : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    std::string environment = "production";
};

}  // namespace Corvex
