#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "game/config/ports/IStorePrices.h"
#include "game/config/records/Product.h"

namespace Corvex {

enum class InitializationFailureReason { PurchasingUnavailable, NoProductsAvailable, AppNotKnown };
enum class PurchaseFailureReason {
    PurchasingUnavailable, ExistingPurchasePending, ProductUnavailable, SignatureInvalid, UserCancelled,
    PaymentDeclined, DuplicateTransaction, Unknown
};

// The phone's own store, which sells for money. It answers while it is updated, never within a call. A purchase is
// reported until it is confirmed, also in later starts.
class IStore {
public:
    struct Product {
        std::string id;        // the game's
        std::string storeId;
        StoreType type = StoreType::Consumable;
        ProductMetadata metadata;
    };
    struct Report {            // something was paid
        std::string productId, transactionId;
        std::string receipt, signature;   // of that text, by the store
        bool isPurchaseRestoration = false, isTestPurchase = false;
    };
    struct Refusal {
        std::string productId;
        PurchaseFailureReason reason = PurchaseFailureReason::Unknown;
        std::string code, message;        // the store's own
    };

    virtual ~IStore() = default;
    static inline std::shared_ptr<IStore> instance;   // none where nothing is sold

    virtual void Connect(const std::string& environment) = 0;   // the online services on which it stands
    virtual bool IsConnected() const = 0;
    // Those to be sold, without their prices. Another call replaces them; purchases go on.
    virtual void Initialize(const std::vector<Product>& products) = 0;
    virtual const Product* Find(const std::string& productId) const = 0;
    virtual void Purchase(const std::string& productId) = 0;
    virtual void Confirm(const std::string& transactionId) = 0;
    virtual void RestoreTransactions() = 0;
    virtual void Update() = 0;

    Engine::Event<> initialized;
    Engine::Event<InitializationFailureReason, const std::string&> initializationFailed;   // with the store's message
    Engine::Event<const Report&> purchased;
    Engine::Event<const Refusal&> refused;
};

}  // namespace Corvex
