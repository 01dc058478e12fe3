#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace Corvex {

// Writes a struck-out price as the store has written the one that holds: with its currency, and its marks between thousands and
// before the cents. Which marks these are is tried out, and remembered.
class CurrencyStringFormatter {
public:
    static std::string AsFormattedPriceLike(double oldPrice, double price, const std::string& localizedPrice);

private:
    using Separators = std::pair<std::string_view, std::string_view>;   // of thousands and of cents

    static std::string Write(double price, const Separators& separators);   // empty if it can't be written so
    static std::optional<Separators> Find(double price, const std::string& localizedPrice);

    static inline std::optional<Separators> found;
};

}  // namespace Corvex
