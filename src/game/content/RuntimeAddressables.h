#pragma once

#include <functional>
#include <memory>
#include <string>

namespace Engine {
class SceneObject;
struct Sprite;
}  // namespace Engine

namespace Corvex {

namespace Zuzivaz {
struct TileSetData;
struct WorldData;
}

// What content packages will bring, by the name of the city or tile set to which it belongs. They are still to come:
// until then it is among the game's own files, and there at once.
template <class Content>
using ContentLoaded = std::function<void(Content content)>;
using ContentMissing = std::function<void()>;

class RuntimeCityAddressable {
public:
    explicit RuntimeCityAddressable(std::string cityName) : cityName(std::move(cityName)) {}

    void GetBackgroundAsync(const ContentLoaded<Engine::SceneObject&>& callback, const ContentMissing& errorCallback,
                            int retryCount = 0, double timeout = 30) const;
    void GetDataAsync(const ContentLoaded<std::shared_ptr<Zuzivaz::WorldData>>& callback,
                      const ContentMissing& errorCallback, int retryCount = 0, double timeout = 30) const;

private:
    std::string cityName;
};

class RuntimeTileSetAddressable {
public:
    explicit RuntimeTileSetAddressable(std::string tileSetName) : tileSetName(std::move(tileSetName)) {}

    void GetBackgroundAsync(const ContentLoaded<Engine::SceneObject&>& callback, const ContentMissing& errorCallback,
                            int retryCount = 0, double timeout = 30) const;
    void GetDataAsync(const ContentLoaded<std::shared_ptr<const Zuzivaz::TileSetData>>& callback,
                      const ContentMissing& errorCallback, int retryCount = 0, double timeout = 30) const;

private:
    std::string tileSetName;
};

class MicroEventAddressable {
public:
    explicit MicroEventAddressable(std::string skin) : skin(std::move(skin)) {}

    void GetOnTileWatermarkAsync(const ContentLoaded<const std::shared_ptr<const Engine::Sprite>&>& callback) const;

private:
    std::string skin;
};

}  // namespace Corvex
