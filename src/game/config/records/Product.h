#pragma once

#include <string>

namespace Corvex {

enum class StoreType { Consumable, NonConsumable, Subscription };

// The price of a product. If it has a `storeId`, it costs real money, otherwise gold or shells.
struct Price {
    std::string storeId;
    StoreType storeType = StoreType::Consumable;
    int tier = 0;   // 5 means $4.99
    int gold = 0;
    int shells = 0;
    int discountedGold = 0;   // during a booster sale; 0 if there is no discount

    int GetGold(bool isOnSale) const { return isOnSale && discountedGold > 0 ? discountedGold : gold; }
    double GetPrice() const { return tier - 0.01; }
    std::string GetUSDPriceString() const;   // for example "$ 4.99"
};

struct Product {
    std::string id;
    Price price;

    double GetLocalizedPrice() const;
    std::string GetLocalizedPriceString() const;
};

}  // namespace Corvex
