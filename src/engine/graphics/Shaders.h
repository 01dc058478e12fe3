#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"

namespace Engine {

class Material;

// What a material can do with a picture: a few lines that make `color` out of the picture, and the values that they are
// given. Colours are multiplied by their opacity; `share` is the place within the picture, from its lower left.
struct Shader {
    struct Value {
        std::string_view name;
        Vector4 standard;
    };

    std::string_view name;
    std::span<const Value> values;
    std::string_view code;
    bool isBoundToSprite = false;   // it reads other places of the picture, which `area` bounds in its texture

    static const Shader& Find(std::string_view name);   // the plain one if there is none of that name
    static std::vector<std::string_view> GetNames();

    bool IsMoving() const { return code.find("time") != code.npos; }   // by itself
    std::string GetFragmentCode(bool isMasked) const;
    static std::string_view GetVertexCode();
};

bool IsBoundToSprite(const Material& material);

// The values of all shaders by number, for who sets them often. A name keeps its number while the program runs.
int GetShaderPropertyId(std::string_view name);
std::string_view GetShaderPropertyName(int id);   // empty if no name has it

}  // namespace Engine
