#pragma once

#include <optional>

#include "game/config/records/Bundle.h"
#include "game/store/purchases/PurchaseGuard.h"

namespace Corvex {

// A bundle with its price in gold. A button that sells something keeps this object from the moment when it shows the price until
// the player taps it. So the player pays the price that they have seen, even if the configuration has changed. They also get the
// goods that they have seen, even if the bundle has random contents. And they can't buy by accident with a tap that began before
// they could notice the price, because `guard` remembers when this object was made.
struct GoldOffer {
    Bundle bundle;
    int price = 0;
    PurchaseGuard guard = {};

    // Returns an empty value if the bundle has no product.
    static std::optional<GoldOffer> Find(std::optional<Bundle> bundle);

    bool operator==(const GoldOffer& other) const { return bundle.id == other.bundle.id && price == other.price; }
};

}  // namespace Corvex
