#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"
#include "engine/scene/Fields.h"

namespace Engine {

class Texture;

// A picture, or a part of one. It is found by its address below assets/art: "tiles/face_01".
struct Sprite {
    static constexpr float pixelsPerUnit = 100;   // of the reference canvas, for each world unit

    std::string name;
    std::shared_ptr<Texture> texture;
    Rect area = {{0, 0}, {1, 1}};   // of the texture, from its lower left
    Vector2 size = {0, 0};          // in canvas units
    Vector2 pivot = {0.5f, 0.5f};
    Vector4 border = {0, 0, 0, 0};   // left, top, right, bottom: what a 9-slice leaves unstretched
    std::vector<Rect> solids;        // parts that nothing shines through, in shares

    // None if there is no such picture; that is logged once.
    static std::shared_ptr<const Sprite> Find(std::string_view name);

    // A picture that was drawn while the game runs, from Cairo's pixels (CAIRO_FORMAT_ARGB32). Small ones, such as
    // texts, share a texture, and their place in it is free again when the last reference is gone.
    static std::shared_ptr<const Sprite> Make(const std::uint8_t* pixels, int width, int height, int stride,
                                              float pixelsPerCanvasUnit = 1);
    static std::shared_ptr<const Sprite> Make(std::shared_ptr<Texture> texture, float pixelsPerCanvasUnit = 1);
    static std::shared_ptr<const Sprite> ReadPng(std::string_view content);   // from outside; none if it can't be read
    static const std::shared_ptr<const Sprite>& GetPlain();                   // white
};

using SpriteRef = std::shared_ptr<const Sprite>;

template <>
struct FieldText<SpriteRef> {
    static bool Read(const FieldSource& source, SpriteRef& value);
};

}  // namespace Engine
