#pragma once

#include "engine/scene/Component.h"
#include "game/config/ports/IStorePrices.h"

namespace Corvex {

// Buys with money. The store is still to come.
class IAPHandler : public Engine::Component, public IStorePrices {
public:
    static bool IsInitialized() { return false; }
    bool HasPrices() const override { return IsInitialized(); }
    std::optional<ProductMetadata> GetProductMeta(const std::string& productId) const override { return {}; }
};

}  // namespace Corvex
