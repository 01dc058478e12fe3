#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace Corvex {

// Formats the price before a discount in the same way as the store's current price, with the same currency
// and the same separators. It finds out which separators the store uses by trying all combinations.
class CurrencyStringFormatter {
public:
    static std::string AsFormattedPriceLike(double oldPrice, double price, const std::string& localizedPrice);

private:
    using Separators = std::pair<std::string_view, std::string_view>;   // between thousands, and before decimals

    // Returns an empty string if the price can't be written with these separators.
    static std::string Write(double price, const Separators& separators);
    static std::optional<Separators> Find(double price, const std::string& localizedPrice);

    static inline std::optional<Separators> found;
};

}  // namespace Corvex
