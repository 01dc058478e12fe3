#pragma once

#include <string>

namespace Corvex {

enum class StoreType { Consumable, NonConsumable, Subscription };

// The price of a product: real money where it has an id in the store, else gold or shells.
struct Price {
    std::string storeId;
    StoreType storeType = StoreType::Consumable;
    int tier = 0;   // in whole dollars, less a cent
    int gold = 0;
    int shells = 0;
    int discountedGold = 0;   // while boosters are on sale, if above 0

    int GetGold(bool isOnSale) const { return isOnSale && discountedGold > 0 ? discountedGold : gold; }
    double GetPrice() const { return tier - 0.01; }
    std::string GetUSDPriceString() const;   // "$ 4.99"
};

struct Product {
    std::string id;
    Price price;

    double GetLocalizedPrice() const;
    std::string GetLocalizedPriceString() const;
};

}  // namespace Corvex
