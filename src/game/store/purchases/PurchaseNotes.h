#pragma once

#include <string>

#include "game/state/trees/PendingPurchaseSetting.h"
#include "game/store/purchases/IStore.h"

namespace Corvex {

// Saved notes about what the player has ordered for money. A note is saved before the store asks for the
// payment, and deleted when the goods have been granted. There can be two notes for a product: one for the
// latest order, and one for an earlier order that may still be paid.
class PurchaseNotes {
public:
    // Returns an empty note for a new order. The product's previous note becomes the note for the earlier order.
    PendingPurchaseSetting& Begin(const std::string& productId);
    bool Has(const std::string& productId) const;
    // Returns true if the player may have paid for the product. From seven days after the order, returns false, because the store
    // doesn't report abandoned payments.
    bool MayBePaid(const std::string& productId) const;
    // Returns the latest note. If there is no note, returns a guess, which is only valid until the next call.
    const PendingPurchaseSetting& Find(const std::string& productId);
    void Refuse(const std::string& productId, PurchaseFailureReason reason);
    void Clear(const std::string& productId);

private:
    const PendingPurchaseSetting& Guess(const std::string& productId);

    PendingPurchaseSetting guess;   // result of Guess(); never saved
};

}  // namespace Corvex
