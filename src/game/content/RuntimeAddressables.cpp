#include "game/content/RuntimeAddressables.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

CityAddressable::CityAddressable(std::string cityName)
    : BaseAddressable("Cities/" + cityName), cityName(std::move(cityName)) {
    Assert::IsFalse(this->cityName.empty(), "the name of a city is empty");
}

std::vector<std::string> CityAddressable::GetAssetAddresses() const {
    return {GetCityDataAssetAddress(), GetCityAssetsAssetAddress(),     GetCityMapTemplateAddress(),
            GetCitySignTemplateAddress(), GetCityBackgroundTemplateAddress(), GetCityNewBackgroundTemplateAddress()};
}

TileSetAddressable::TileSetAddressable(std::string tileSetName)
    : BaseAddressable("TileSets/" + tileSetName), tileSetName(std::move(tileSetName)) {
    Assert::IsFalse(this->tileSetName.empty(), "the name of a tile set is empty");
}

AddressableManager& GetManager(const Engine::Handle<AddressableManager>& chosen) {
    return chosen ? *chosen : *DataFramework::Get<AddressableManager>();
}

}  // namespace Corvex
