#include "game/Prices.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/JsonRecord.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/documents/Encryption.h"

namespace Corvex {
namespace {

template <class T>
const T& Find(std::vector<T> GameConfigurationData::*list, const std::string& id) {
    static const auto document = Engine::FromJson<GameConfigurationData>(*Encryption::GetCheckedJsonData("gameConfiguration"));
    const auto found = std::ranges::find(document.*list, id, &T::id);
    if (found == (document.*list).end()) throw std::out_of_range("assets/config has no " + id);
    return *found;
}

}  // namespace

const Price& GetPriceOf(const std::string& productId) { return Find(&GameConfigurationData::products, productId).price; }
const Bundle& GetGoodsIn(const std::string& bundleId) { return Find(&GameConfigurationData::bundles, bundleId); }

}  // namespace Corvex
