#pragma once

#include <optional>

#include "game/config/records/Bundle.h"

namespace Corvex {

// Tells an offer what the player has bought from it. Call this before you save the
// purchased goods, so that everything is part of the same save.
class IOfferSales {
public:
    virtual ~IOfferSales() = default;

    // Removes the bundle from the offer's stock. If that completes a ladder offer,
    // also grants the ladder's reward, and returns it.
    virtual std::optional<Bundle> CountPurchase(int numericId, int variantId, const Bundle& bundle) = 0;
};

}  // namespace Corvex
