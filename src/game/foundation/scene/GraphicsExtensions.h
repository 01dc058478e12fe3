#pragma once

#include <cstdint>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace Corvex::Extension {

class ColorExtension {
public:
    static Engine::Color HexToColor(std::uint32_t HexVal);   // format: 0xRRGGBBAA
    static bool Approximately(const Engine::Color& self, const Engine::Color& other);
    static void SetAlpha(Engine::Graphic& graphic, float alpha) { graphic.SetAlpha(alpha); }
};

class Texture2DExtensions {
public:
    // Returns null if `texture` is null. `rectangle` is in pixels. `pivot` is relative to the size of the sprite, from 0 to 1.
    static Engine::SpriteRef ToSprite(const std::shared_ptr<Engine::Texture>& texture,
                                      Engine::Vector2 pivot = {0.5f, 0.5f});
    static Engine::SpriteRef ToSprite(const std::shared_ptr<Engine::Texture>& texture, const Engine::Rect& rectangle,
                                      Engine::Vector2 pivot);
};

class CameraExtension {
public:
    // Returns the world rectangle between two viewport points. Viewport coordinates range from 0 to 1.
    static Engine::Rect ViewportToWorldRect(const Engine::Camera& camera, Engine::Vector2 min, Engine::Vector2 max) {
        const Engine::Vector2 from(camera.ViewportToWorld(min)), to(camera.ViewportToWorld(max));
        return {from, to - from};
    }
};

}  // namespace Corvex::Extension
