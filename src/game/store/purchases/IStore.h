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

// The phone's own store, which sells products for money. Its events are only fired during Update(). A
// purchase is reported again at every start until it is confirmed.
class IStore {
public:
    struct Product {
        std::string id;   // the game's own ID
        std::string storeId;
        StoreType type = StoreType::Consumable;
        ProductMetadata metadata;
    };
    struct Report {       // a completed payment
        std::string productId, transactionId;
        std::string receipt, signature;   // `signature` is the store's signature for the receipt
        bool isPurchaseRestoration = false, isTestPurchase = false;
    };
    struct Refusal {
        std::string productId;
        PurchaseFailureReason reason = PurchaseFailureReason::Unknown;
        std::string code, message;        // from the store
    };

    virtual ~IStore() = default;
    static inline std::shared_ptr<IStore> instance;   // null if there is no store

    // Connects to the online services that the store requires.
    virtual void Connect(const std::string& environment) = 0;
    virtual bool IsConnected() const = 0;
    // Sets the products for sale. Their metadata can be left empty. If this is called again, it
    // replaces the products, but current purchases continue.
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
