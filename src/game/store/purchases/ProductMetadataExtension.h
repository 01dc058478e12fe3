#pragma once

#include <string>

#include "game/config/ports/IStorePrices.h"

namespace Corvex {

// Formats prices from the store.
class ProductMetadataExtension {
public:
    static std::string GetUserLocalizedPriceString(const ProductMetadata& metadata);
    static std::string FormatCurrencyString(const std::string& text);   // "€4.99" becomes "€ 4.99"
};

}  // namespace Corvex
