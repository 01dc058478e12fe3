#pragma once

#include "game/config/records/Bundle.h"

namespace Corvex {

// What goods would cost for money if each were bought by itself: gold in the smallest pack, all else for that gold.
class IAPHelper {
public:
    static double GetGoldPrice();   // of one coin, in the store's currency
    static double GetOriginalGoodPrice(const Bundle& bundle, GoodType good);
    static double GetOriginalPrice(const Bundle& bundle) { return bundle.GetTotalAmount(1) * GetGoldPrice(); }
};

}  // namespace Corvex
