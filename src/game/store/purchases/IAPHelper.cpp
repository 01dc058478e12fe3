#include "game/store/purchases/IAPHelper.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

// Returns what a single coin costs in the shop's smallest pack of gold. Returns 0 if there is no such pack.
double IAPHelper::GetGoldPrice() {
    const auto& shop = GetConfiguration().ui.shopPopup;
    const Product* smallestPack = shop.GetBaseProduct();
    if (!smallestPack) return 0;
    const int goldInPack = std::max(shop.GetGoldInSmallestPack(), 1);
    return smallestPack->GetLocalizedPrice() / goldInPack;
}

double IAPHelper::GetOriginalGoodPrice(const Bundle& bundle, GoodType good) {
    return GetConfiguration().GetGoldValue(good, bundle[good]) * GetGoldPrice();
}

}  // namespace Corvex
