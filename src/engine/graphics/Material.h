#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/core/Math.h"
#include "engine/scene/Fields.h"

namespace Engine {

// A shader and the values it is given. Materials are authored in assets/materials and shared; whoever changes a value
// for one graphic alone takes that graphic's own copy (Graphic::GetOwnMaterial).
class Material {
public:
    static std::shared_ptr<Material> Find(std::string_view name);

    float GetFloat(std::string_view name) const;
    void SetFloat(std::string_view name, float value);
    Color GetColor(std::string_view name) const;
    void SetColor(std::string_view name, Color value);
    Vector4 GetVector(std::string_view name) const;
    void SetVector(std::string_view name, Vector4 value);
    bool Has(std::string_view name) const;   // its shader takes such a value

    Color GetTint() const;   // its "_Color", which every shader multiplies with
    const std::string& GetShader() const { return shader; }
    std::uint64_t GetLook() const;   // another one whenever it may paint otherwise
    void SetShader(std::string_view newShader) { shader = newShader; }

private:
    friend struct MaterialLibrary;

    std::string name;
    std::string shader = "Sprite";   // "Grey", "Dissolve", "Shine", …: the table in Shaders.cpp
    struct Value {
        std::string name;
        Vector4 number = {0, 0, 0, 0};
    };
    const Value* FindValue(std::string_view valueName) const;
    Value& Change(std::string_view valueName);

    std::vector<Value> values;   // those that differ from the shader's own
};

using MaterialRef = std::shared_ptr<Material>;

template <>
struct FieldText<MaterialRef> {
    static bool Read(const FieldSource& source, MaterialRef& value);
};

}  // namespace Engine
