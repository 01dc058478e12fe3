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

// Sells bundles for money. The order is saved before the store asks for the payment. When the payment has arrived, the goods are
// granted and saved in the same frame. Only then is the purchase confirmed to the store, which reports it again at every start
// until that happens. So the player gets the goods exactly once, even if the game is killed at any point.
//
// Gifts and messages are shown afterwards.
class IAPHandler : public Engine::Component, public IStorePrices {
public:
    // In seconds. The time doesn't pass while the store's own window covers the game.
    static constexpr double WaitTimeUntilReportingError = 30;

    struct Order {
        std::vector<std::string> bonusBundleIds;   // granted together with the bundle, even if the payment takes days
        std::string placement = "NA";
        int offerId = -1;
        int goldValue = 0;   // if not 0, replaces the gold in the bundle
        bool isPiggy = false;   // true for the piggy bank, which belongs to no offer
        int offerVariantId = 1;
        double goldFactor = 0;
        OfferType offerType = OfferType::Standard;
    };
    void BuyProductID(const std::string& bundleId, const Order& order);
    void BuyProductID(const std::string& bundleId) { BuyProductID(bundleId, Order()); }
    void RestoreTransactions();

    static bool IsInitialized() { return isInitialized; }
    const IStore::Product* GetProduct(const std::string& productId) const;   // null while the store isn't ready
    std::optional<ProductMetadata> GetProductMeta(const std::string& productId) const override;
    bool HasPrices() const override { return isInitialized; }

    const PendingPurchaseSetting& GetPendingPurchase(const std::string& productId) { return savedOrders.Find(productId); }
    // Returns true if the player may have paid for the product, although the store hasn't reported a payment yet.
    bool MayBePaid(const std::string& productId) const { return savedOrders.MayBePaid(productId); }

    // Each purchase raises both events for its success or failure. Screens use the one that has the data they need.
    Engine::Event<const Bundle&> purchaseSucceeded;
    Engine::Event<const Bundle*> purchaseFailed;          // null if the bundle is unknown
    Engine::Event<const IStore::Product*, const PurchaseResult&> purchaseSucceededWithDetails;
    Engine::Event<const IStore::Product*> purchaseFailedWithProduct;   // raised right after purchaseFailed
    Engine::Event<> initialized;
    Engine::Event<const std::string&> purchaseRestored;   // called with the product's ID, after the player has seen the gift
    // Raised if the player doesn't get the goods now, for example because the store hasn't answered in time. Screens should then
    // stop waiting. If the goods arrive later, they are shown automatically.
    Engine::Event<> purchaseDelayed;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    Engine::Routine WaitForServices();
    void Init();
    void HandlePostponedReports();
    void StopWaitingAfterTimeout();
    void OnInitialized();
    void OnInitializeFailed(InitializationFailureReason reason, const std::string& message);

    void FailPurchase(const IStore::Product* product, const Bundle* bundle);
    PendingPurchaseSetting* SaveOrder(const std::string& bundleId, const std::string& productId, const Order& order);
    void OnPurchased(const IStore::Report& report);
    void ReportDuplicateToAnalytics(const IStore::Report& report);
    void OnRefused(const IStore::Refusal& refusal);
    static Bundle FindOrderedBundle(const std::string& productId, const PendingPurchaseSetting& pending);
    void Deliver(const IStore::Report& report, bool isAwaited);
    Bundle Grant(const IStore::Report& report, const PendingPurchaseSetting& pending, const Bundle& bought, bool isRestored);
    static AnalyticsDataDispatching::AnalyticsItemReceivedData DescribeGoods(
        const IStore::Report& report, const PendingPurchaseSetting& pending, bool isRestored);
    static std::optional<Bundle> CountInOffer(const PendingPurchaseSetting& pending, const Bundle& bought);
    void RecoverExtraLife(Bundle bundle, AnalyticsDataDispatching::AnalyticsIAPData purchaseRecord);
    static Bundle FindGoods(const PendingPurchaseSetting& pending);
    PurchaseResult GetResult(const IStore::Report& report, const PendingPurchaseSetting& pending);
    void Confirm(const std::string& transactionId);
    void ShowUnexpectedPurchase(const Bundle& bundle, const std::string& productId, bool isPiggy, bool isRestored);

    AnalyticsDataDispatching::AnalyticsIAPData GenerateIAPEventData(const std::string& productId,
                                                                    const PendingPurchaseSetting& pending,
                                                                    const IStore::Report* report = nullptr);

    static bool isInitialized;
    PurchaseNotes savedOrders;
    // IDs of the products that the player is buying, each with the time when screens stop waiting for the store.
    std::map<std::string, double> answerDeadlines;
    std::set<std::string> orderedInThisSession;          // products that haven't been delivered yet
    std::vector<std::function<void()>> postponedCalls;   // for reports that arrived before the player's state was loaded
};

// Connects to the online services that the store requires, as soon as this component starts.
class InitializeEngineServices : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    std::string environment = "production";
};

}  // namespace Corvex
