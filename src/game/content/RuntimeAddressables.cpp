#include "game/content/RuntimeAddressables.h"

#include <algorithm>

#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/graphics/SpriteRenderer.h"
#include "game/board/content/TileSetData.h"
#include "game/board/content/WorldData.h"

namespace Corvex {

using Engine::SceneObject;

namespace {

std::string ToFileName(std::string name) {   // "Hoi An": "hoi_an"
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return c == ' ' ? '_' : std::tolower(c); });
    return name;
}

void ShowBackground(const std::string& name, const ContentLoaded<SceneObject&>& callback,
                    const ContentMissing& errorCallback) {
    const auto picture = Engine::Sprite::Find("backgrounds/" + ToFileName(name));
    if (!picture) return errorCallback();
    SceneObject& background = SceneObject::Create(name);
    background.AddComponent<Engine::SpriteRenderer>().SetSprite(picture);
    callback(background);
}

template <class Content>
void Load(const auto& load, const ContentLoaded<Content>& callback, const ContentMissing& errorCallback) {
    Content content;
    try {
        content = load();
    } catch (const std::exception& error) {
        Engine::Log::Error("{}", error.what());
        return errorCallback();
    }
    callback(content);
}

}  // namespace

void RuntimeCityAddressable::GetBackgroundAsync(const ContentLoaded<SceneObject&>& callback,
                                                const ContentMissing& errorCallback, int, double) const {
    const std::string harbour = cityName.substr(0, cityName.find('_'));  // "Lisbon_Short" lies where Lisbon does
    ShowBackground(harbour, callback, errorCallback);
}

void RuntimeCityAddressable::GetDataAsync(const ContentLoaded<std::shared_ptr<Zuzivaz::WorldData>>& callback,
                                          const ContentMissing& errorCallback, int, double) const {
    Load([this] { return Zuzivaz::LoadWorld(ToFileName(cityName)); }, callback, errorCallback);
}

void RuntimeTileSetAddressable::GetBackgroundAsync(const ContentLoaded<SceneObject&>& callback,
                                                   const ContentMissing& errorCallback, int, double) const {
    ShowBackground(tileSetName, callback, errorCallback);
}

void RuntimeTileSetAddressable::GetDataAsync(const ContentLoaded<Zuzivaz::TileSetRef>& callback,
                                             const ContentMissing& errorCallback, int, double) const {
    const auto load = [this] {
        return std::make_shared<const Zuzivaz::TileSetData>(Zuzivaz::LoadTileSet(ToFileName(tileSetName)));
    };
    Load(load, callback, errorCallback);
}

void MicroEventAddressable::GetOnTileWatermarkAsync(const ContentLoaded<const Engine::SpriteRef&>& callback) const {
    if (const auto mark = Engine::Sprite::Find("events/" + ToFileName(skin) + "/on_tile_watermark")) callback(mark);
}

}  // namespace Corvex
