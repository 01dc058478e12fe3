#pragma once

#include <optional>
#include <string>

namespace Corvex {

struct ProductMetadata {
    double localizedPrice = 0;
    std::string localizedPriceString;   // "$4.99"
    std::string isoCurrencyCode;
};

// The store's own prices, which the configuration shows where there are any.
class IStorePrices {
public:
    virtual ~IStorePrices() = default;
    virtual bool HasPrices() const = 0;
    virtual std::optional<ProductMetadata> GetProductMeta(const std::string& productId) const = 0;
};

}  // namespace Corvex
