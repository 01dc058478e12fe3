#pragma once

#include <string>

namespace Corvex {

// Formats the price before a discount in the same way as the store's current price, with the same currency, the same
// separators, and the same number of decimals. It finds out how the store writes numbers by trying all combinations.
class CurrencyStringFormatter {
public:
    static std::string AsFormattedPriceLike(double oldPrice, double price, const std::string& localizedPrice);
};

}  // namespace Corvex
