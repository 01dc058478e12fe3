#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/core/Math.h"
#include "engine/scene/Fields.h"

namespace Engine {

// A shader and its values. Materials are defined in assets/materials and shared by all graphics that use them. To
// change a value for a single graphic, use Graphic::GetOwnMaterial().
class Material {
public:
    static std::shared_ptr<Material> Find(std::string_view name);

    float GetFloat(std::string_view name) const;
    void SetFloat(std::string_view name, float value);
    Color GetColor(std::string_view name) const;
    void SetColor(std::string_view name, Color value);
    Vector4 GetVector(std::string_view name) const;
    void SetVector(std::string_view name, Vector4 value);
    bool Has(std::string_view name) const;   // whether the shader has this value

    Color GetTint() const;   // the value "_Color", by which the graphic's colour is multiplied
    const std::string& GetShader() const { return shader; }
    std::uint64_t GetLook() const;   // a hash that changes whenever the material may look different
    void SetShader(std::string_view newShader) { shader = newShader; }

private:
    friend struct MaterialLibrary;

    std::string name;
    std::string shader = "Sprite";   // one of the shaders in Shaders.cpp
    struct Value {
        std::string name;
        Vector4 number = {0, 0, 0, 0};
    };
    const Value* FindValue(std::string_view valueName) const;
    Value& Change(std::string_view valueName);

    std::vector<Value> values;   // values that override the shader's defaults
};

using MaterialRef = std::shared_ptr<Material>;

template <>
struct FieldText<MaterialRef> {
    static bool Read(const FieldSource& source, MaterialRef& value);
};

}  // namespace Engine
