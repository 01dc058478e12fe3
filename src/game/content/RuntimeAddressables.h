#pragma once

#include "game/content/AddressableManager.h"

namespace Corvex {

namespace Zuzivaz {
struct TileSetData;
struct WorldAssets;
struct WorldData;
}  // namespace Zuzivaz

// Content of a city. For example, the addresses of "Hoi An" start with "cities/hoi an".
class CityAddressable : public BaseAddressable {
public:
    explicit CityAddressable(std::string cityName);

    const std::string& GetCityName() const { return cityName; }
    std::string GetCityDataAssetAddress() const { return baseAddress + "/CityData.asset"; }
    std::string GetCityAssetsAssetAddress() const { return baseAddress + "/CityAssets.asset"; }
    std::string GetCityMapTemplateAddress() const { return baseAddress + "/CityMap.prefab"; }
    std::string GetCitySignTemplateAddress() const { return baseAddress + "/CitySign.prefab"; }
    std::string GetCityBackgroundTemplateAddress() const { return baseAddress + "/CityBackground.prefab"; }
    std::string GetCityNewBackgroundTemplateAddress() const { return baseAddress + "/CityNewBackground.prefab"; }
    std::vector<std::string> GetAssetAddresses() const override;

private:
    std::string cityName;
};

class TileSetAddressable : public BaseAddressable {
public:
    explicit TileSetAddressable(std::string tileSetName);

    const std::string& GetTileSetName() const { return tileSetName; }
    std::string GetTileSetDataAssetAddress() const { return baseAddress + "/TileSetData.asset"; }
    std::string GetTileSetIconSpriteAddress() const { return baseAddress + "/TileSetIcon.png"; }
    std::string GetTileSetBackgroundTemplateAddress() const { return baseAddress + "/TileSetBackground.prefab"; }

private:
    std::string tileSetName;
};

// Addressables that can also load their content. Without a `manager`, they use the hub's AddressableManager. If no catalog lists an
// address, they call the error callback. The parameters are those of AddressableManager::LoadAddressableAsset().
//
//     RuntimeCityAddressable("Lisbon").GetDataAsync([](const auto& world) { … }, showMissing);
#define CONTENT_GETTER(name, Type, address)                                                                            \
    void name(ContentLoaded<Type> callback, ContentMissing errorCallback = {}, int retryCount = 0,                     \
              double timeout = AddressableManager::DefaultTimeout, ContentHandleAvailable handleAvailable = {}) const { \
        GetManager(manager).LoadAddressableAsset<Type>(address(), std::move(callback), std::move(errorCallback),       \
                                                       retryCount, timeout, std::move(handleAvailable));               \
    }

AddressableManager& GetManager(const Engine::Handle<AddressableManager>& chosen);   // returns the hub's manager if `chosen` is null

class RuntimeCityAddressable : public CityAddressable {
public:
    explicit RuntimeCityAddressable(std::string cityName, Engine::Handle<AddressableManager> manager = {})
        : CityAddressable(std::move(cityName)), manager(manager) {}

    CONTENT_GETTER(GetDataAsync, Zuzivaz::WorldData, GetCityDataAssetAddress)
    CONTENT_GETTER(GetAssetsAsync, Zuzivaz::WorldAssets, GetCityAssetsAssetAddress)
    CONTENT_GETTER(GetMapAsync, Engine::SceneObject, GetCityMapTemplateAddress)
    CONTENT_GETTER(GetSignAsync, Engine::SceneObject, GetCitySignTemplateAddress)
    CONTENT_GETTER(GetBackgroundAsync, Engine::SceneObject, GetCityBackgroundTemplateAddress)
    CONTENT_GETTER(GetNewBackgroundAsync, Engine::SceneObject, GetCityNewBackgroundTemplateAddress)

private:
    Engine::Handle<AddressableManager> manager;
};

class RuntimeTileSetAddressable : public TileSetAddressable {
public:
    explicit RuntimeTileSetAddressable(std::string tileSetName, Engine::Handle<AddressableManager> manager = {})
        : TileSetAddressable(std::move(tileSetName)), manager(manager) {}

    CONTENT_GETTER(GetDataAsync, Zuzivaz::TileSetData, GetTileSetDataAssetAddress)
    CONTENT_GETTER(GetIconAsync, Engine::Sprite, GetTileSetIconSpriteAddress)
    CONTENT_GETTER(GetBackgroundAsync, Engine::SceneObject, GetTileSetBackgroundTemplateAddress)

private:
    Engine::Handle<AddressableManager> manager;
};

#undef CONTENT_GETTER

}  // namespace Corvex
