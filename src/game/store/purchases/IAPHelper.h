#pragma once

#include "game/config/records/Bundle.h"

namespace Corvex {

// Calculates what the goods in a bundle would cost if the player bought them separately for money. Gold costs
// as much as in the smallest pack. All other goods are converted to gold first.
class IAPHelper {
public:
    static double GetGoldPrice();   // for one coin, in the store's currency
    static double GetOriginalGoodPrice(const Bundle& bundle, GoodType good);
    static double GetOriginalPrice(const Bundle& bundle) { return bundle.GetValueInGold() * GetGoldPrice(); }
};

}  // namespace Corvex
