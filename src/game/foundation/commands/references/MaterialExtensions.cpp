#include "game/foundation/commands/references/MaterialExtensions.h"

#include <stdexcept>

#include "engine/graphics/Shaders.h"

namespace CommandLibrary {
namespace {

// Refers to a property of a material, such as "_Color". `get` and `set` are the functions for its type.
template <class T, class Value>
Ref<T> ToPropertyRef(const Engine::MaterialRef& material, const MaterialProperty& property,
                     Value (Engine::Material::*get)(std::string_view) const,
                     void (Engine::Material::*set)(std::string_view, Value)) {
    const std::string name = property.GetNameIfIn(material);   // throws if the material doesn't have this property
    return {[=] { return static_cast<T>((*material.*get)(name)); },
            [=](T value) { (*material.*set)(name, static_cast<Value>(value)); }};
}

}  // namespace

MaterialProperty::MaterialProperty(int id) : name(Engine::GetShaderPropertyName(id)), id(id) {}

// Returns the name of this property of materials, such as "_Color". Throws if `material` doesn't have the property.
const std::string& MaterialProperty::GetNameIfIn(const Engine::MaterialRef& material) const {
    CheckArgumentNonNull(material, "material");
    const bool wasCreatedWithoutName = !id && name.empty();
    if (wasCreatedWithoutName) ThrowArgumentNull("property");
    const bool isIdUnknown = name.empty();   // the constructor has looked up the name that belongs to the id
    if (!isIdUnknown && material->Has(name)) return name;
    throw std::logic_error(id ? fmt::format("Material doesn't have property with ID {}", *id)
                              : fmt::format("Material doesn't have property named {}", name));
}

Ref<Color> MaterialExtensions::ToColorRef(const MaterialRef& material) {
    return ToColourPropertyRef(material, "_Color");
}

Ref<int> MaterialExtensions::ToIntPropertyRef(const MaterialRef& material, const MaterialProperty& property) {
    return ToPropertyRef<int>(material, property, &Engine::Material::GetFloat, &Engine::Material::SetFloat);
}
Ref<float> MaterialExtensions::ToFloatPropertyRef(const MaterialRef& material, const MaterialProperty& property) {
    return ToPropertyRef<float>(material, property, &Engine::Material::GetFloat, &Engine::Material::SetFloat);
}
Ref<Vector4> MaterialExtensions::ToVectorPropertyRef(const MaterialRef& material, const MaterialProperty& property) {
    return ToPropertyRef<Vector4>(material, property, &Engine::Material::GetVector, &Engine::Material::SetVector);
}
Ref<Color> MaterialExtensions::ToColourPropertyRef(const MaterialRef& material, const MaterialProperty& property) {
    return ToPropertyRef<Color>(material, property, &Engine::Material::GetColor, &Engine::Material::SetColor);
}

}  // namespace CommandLibrary
