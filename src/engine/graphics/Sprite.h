#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"
#include "engine/scene/Fields.h"

namespace Engine {

class Texture;

// A picture. Its name is the path in assets/art, for example "tiles/face_01".
struct Sprite {
    static constexpr float pixelsPerUnit = 100;   // canvas units per world unit

    std::string name;
    std::shared_ptr<Texture> texture;
    Rect area = {{0, 0}, {1, 1}};   // the picture's part of the texture, from 0 to 1, starting at the lower left
    Vector2 size = {0, 0};          // in canvas units
    Vector2 pivot = {0.5f, 0.5f};
    Vector4 border = {0, 0, 0, 0};   // left, top, right, bottom; a 9-slice doesn't stretch these parts
    std::vector<Rect> opaqueAreas;   // what is behind them needn't be drawn; relative to the picture, from 0 to 1

    // Returns null and logs an error if there is no such picture.
    static std::shared_ptr<const Sprite> Find(std::string_view name);

    // Creates a picture from Cairo's pixels (CAIRO_FORMAT_ARGB32). Small pictures share a texture, and free their place
    // in it when they are deleted.
    static std::shared_ptr<const Sprite> Make(const std::uint8_t* pixels, int width, int height, int stride,
                                              float pixelsPerCanvasUnit = 1);
    static std::shared_ptr<const Sprite> Make(std::shared_ptr<Texture> texture, float pixelsPerCanvasUnit = 1);
    static std::shared_ptr<const Sprite> ReadPng(std::string_view content);   // for untrusted files; null if invalid
    static const std::shared_ptr<const Sprite>& GetPlain();                   // a white area
};

using SpriteRef = std::shared_ptr<const Sprite>;

template <>
struct FieldText<SpriteRef> {
    static bool Read(const FieldSource& source, SpriteRef& value);
};

}  // namespace Engine
