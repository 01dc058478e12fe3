#include "game/content/RuntimeAddressables.h"

#include <algorithm>

#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/graphics/SpriteRenderer.h"
#include "game/board/content/TileSetData.h"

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

}  // namespace

void RuntimeCityAddressable::GetBackgroundAsync(const ContentLoaded<SceneObject&>& callback,
                                                const ContentMissing& errorCallback, int, double) const {
    ShowBackground(cityName, callback, errorCallback);
}

void RuntimeTileSetAddressable::GetBackgroundAsync(const ContentLoaded<SceneObject&>& callback,
                                                   const ContentMissing& errorCallback, int, double) const {
    ShowBackground(tileSetName, callback, errorCallback);
}

void RuntimeTileSetAddressable::GetDataAsync(const ContentLoaded<Zuzivaz::TileSetRef>& callback,
                                             const ContentMissing& errorCallback, int, double) const {
    Zuzivaz::TileSetRef data;
    try {
        data = std::make_shared<const Zuzivaz::TileSetData>(Zuzivaz::LoadTileSet(ToFileName(tileSetName)));
    } catch (const Engine::JsonError& error) {
        Engine::Log::Error("{}", error.what());
        return errorCallback();
    }
    callback(data);
}

void MicroEventAddressable::GetOnTileWatermarkAsync(const ContentLoaded<const Engine::SpriteRef&>& callback) const {
    if (const auto mark = Engine::Sprite::Find("events/" + ToFileName(skin) + "/on_tile_watermark")) callback(mark);
}

}  // namespace Corvex
