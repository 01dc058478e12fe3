#pragma once

#include <string>

#include "game/state/trees/PendingPurchaseSetting.h"
#include "game/store/purchases/IStore.h"

namespace Corvex {

// What the player was promised for his money: saved before the store is asked for it, and kept until the goods are his. A
// product may have two notes, that of the latest try and that of an earlier one whose payment may still arrive.
class PurchaseNotes {
public:
    PendingPurchaseSetting& Begin(const std::string& productId);         // an empty one; what stood there is kept as the earlier
    bool Has(const std::string& productId) const;
    bool MayBePaid(const std::string& productId) const;                  // no store tells that nobody will pay any more
    const PendingPurchaseSetting& Find(const std::string& productId);    // or the best guess, until the next question
    void Refuse(const std::string& productId, PurchaseFailureReason reason);
    void Clear(const std::string& productId);

private:
    const PendingPurchaseSetting& Guess(const std::string& productId);

    PendingPurchaseSetting guess;   // never saved
};

}  // namespace Corvex
