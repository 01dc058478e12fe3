#include "game/foundation/scene/GraphicsExtensions.h"

#include <cmath>
#include <limits>

#include "engine/graphics/Texture.h"

namespace Corvex::Extension {

using Engine::Color;

Color ColorExtension::HexToColor(std::uint32_t HexVal) {
    const auto channel = [=](int shift) { return static_cast<float>(HexVal >> shift & 0xff) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

bool ColorExtension::Approximately(const Color& self, const Color& other) {
    return std::ranges::all_of(std::array{&Color::r, &Color::g, &Color::b, &Color::a},
                               [&](auto channel) { return Engine::IsNearly(self.*channel, other.*channel); });
}

Engine::SpriteRef Texture2DExtensions::ToSprite(const std::shared_ptr<Engine::Texture>& texture,
                                                Engine::Vector2 pivot) {
    return texture ? ToSprite(texture, {{0, 0}, texture->GetSize()}, pivot) : nullptr;
}

// Makes a sprite from a part of a texture. `rectangle` is in pixels, but a sprite's area ranges from 0 to 1.
Engine::SpriteRef Texture2DExtensions::ToSprite(const std::shared_ptr<Engine::Texture>& texture,
                                                const Engine::Rect& rectangle, Engine::Vector2 pivot) {
    if (!texture) return nullptr;
    const Engine::Vector2 textureSize = texture->GetSize();
    return std::make_shared<Engine::Sprite>(Engine::Sprite{.texture = texture,
                                                           .area = {rectangle.min / textureSize, rectangle.size / textureSize},
                                                           .size = rectangle.size,
                                                           .pivot = pivot});
}

}  // namespace Corvex::Extension
