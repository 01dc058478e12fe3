#pragma once

#include <optional>
#include <string>

namespace Corvex {

struct ProductMetadata {
    double localizedPrice = 0;
    std::string localizedPriceString;   // for example "$4.99"
    std::string isoCurrencyCode;
};

// The prices in the store. If they aren't available, the game shows those in the configuration.
class IStorePrices {
public:
    virtual ~IStorePrices() = default;
    virtual bool HasPrices() const = 0;
    virtual std::optional<ProductMetadata> GetProductMeta(const std::string& productId) const = 0;
};

}  // namespace Corvex
