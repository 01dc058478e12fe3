#include "game/store/purchases/IAPHelper.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

double IAPHelper::GetGoldPrice() {
    const auto& shop = GetConfiguration().ui.shopPopup;
    const Product* base = shop.GetBaseProduct();
    return base ? base->GetLocalizedPrice() / std::max(shop.GetAdjustedGoldByMultiplier(1), 1) : 0;
}

double IAPHelper::GetOriginalGoodPrice(const Bundle& bundle, GoodType good) {
    return GetConfiguration().GetGoldValue(good, bundle[good]) * GetGoldPrice();
}

}  // namespace Corvex
