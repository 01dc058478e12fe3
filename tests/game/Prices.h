#pragma once

#include <string>

#include "game/config/records/Bundle.h"
#include "game/config/records/Product.h"

// The prices and gifts in assets/config. Tests use them instead of numbers, so that they don't fail when the configuration changes.
// The functions also work before the game has started, and ignore what a test changes in GetConfiguration().
namespace Corvex {

const Price& GetPriceOf(const std::string& productId);
const Bundle& GetGoodsIn(const std::string& bundleId);
inline int GetGoldIn(const std::string& bundleId) { return GetGoodsIn(bundleId).GetGold(); }

}  // namespace Corvex
