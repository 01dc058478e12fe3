#pragma once

#include <optional>

#include "game/config/records/Bundle.h"

namespace Corvex {

// What a button sells for gold. It keeps this from when it shows the price until the tap, so that the player pays what he has
// read and gets what he has seen: by then a new configuration may ask for more, and a bundle that is looked up again may be
// drawn anew.
struct GoldOffer {
    Bundle bundle;
    int price = 0;

    static std::optional<GoldOffer> Find(std::optional<Bundle> bundle);   // at its product's price; none if it has no product

    bool operator==(const GoldOffer& other) const { return bundle.id == other.bundle.id && price == other.price; }
};

}  // namespace Corvex
