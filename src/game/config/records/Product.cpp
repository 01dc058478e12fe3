#include "game/config/records/Product.h"

#include <optional>

#include <fmt/format.h>

#include "game/config/ports/IStorePrices.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {
namespace {

std::optional<ProductMetadata> GetMetadata(const std::string& productId) {
    const auto store = DataFramework::Find<IStorePrices>();
    return store ? store->GetProductMeta(productId) : std::nullopt;
}

}  // namespace

std::string Price::GetUSDPriceString() const { return fmt::format("$ {:.2f}", GetPrice()); }

// Uses the price in the configuration until the store has responded.
double Product::GetLocalizedPrice() const {
    const auto metadata = GetMetadata(id);
    return metadata ? metadata->localizedPrice : price.GetPrice();
}

std::string Product::GetLocalizedPriceString() const {
    const auto metadata = GetMetadata(id);
    return metadata ? metadata->localizedPriceString : price.GetUSDPriceString();
}

}  // namespace Corvex
