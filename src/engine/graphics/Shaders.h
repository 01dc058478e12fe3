#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"

namespace Engine {

class Material;

// Decides how a picture is drawn. `code` is a part of a fragment shader that sets `color`, and can use the material's
// values. Colours are premultiplied by their opacity. In the shader, `uv` is the position in the texture, and `share` the
// position in the picture, from 0 to 1, starting at its lower left.
struct Shader {
    struct Value {
        std::string_view name;
        Vector4 standard;
    };

    std::string_view name;
    std::span<const Value> values;
    std::string_view code;
    bool isBoundToSprite = false;   // needs `area`, the sprite's area in its texture, to read neighbouring pixels

    static const Shader& Find(std::string_view name);   // returns "Sprite" if the name is unknown
    static std::vector<std::string_view> GetNames();

    bool IsMoving() const { return code.find("time") != code.npos; }   // whether the result changes over time
    std::string GetFragmentCode(bool isMasked) const;
    static std::string_view GetVertexCode();
};

bool IsBoundToSprite(const Material& material);

// Numbers for the names of shader values. Each name has the same number as long as the program runs.
int GetShaderPropertyId(std::string_view name);
std::string_view GetShaderPropertyName(int id);   // empty if the number is unknown

}  // namespace Engine
