#include "game/store/purchases/GoldOffer.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"

namespace Corvex {

std::optional<GoldOffer> GoldOffer::Find(std::optional<Bundle> bundle) {
    const Product* product = bundle ? GetConfiguration().GetProductById(bundle->productId) : nullptr;
    if (!product) return {};
    return GoldOffer{std::move(*bundle), product->price.gold};
}

}  // namespace Corvex
