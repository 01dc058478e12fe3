#pragma once

#include <optional>

#include "game/config/records/Bundle.h"

namespace Corvex {

// What whoever grants a purchase tells the offers, before the save that keeps it: what an offer loses and what it opens
// thereby are on the disk with the goods, or none of them is.
class IOfferSales {
public:
    virtual ~IOfferSales() = default;

    // Takes the bundle from the offer's stock. The last one of a ladder brings the player the ladder's reward, too: here it is.
    virtual std::optional<Bundle> CountPurchase(int numericId, int variantId, const Bundle& bundle) = 0;
};

}  // namespace Corvex
