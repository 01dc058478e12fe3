#include "game/foundation/commands/MaterialExtensions.h"

#include <stdexcept>

namespace CommandLibrary {
namespace {

template <class T, class Value>
Ref<T> ToPropertyRef(const Engine::MaterialRef& material, const std::string& property,
                     Value (Engine::Material::*get)(std::string_view) const,
                     void (Engine::Material::*set)(std::string_view, Value)) {
    CheckArgumentNonNull(material, "material");
    CheckArgumentNonNull(!property.empty(), "property");
    if (!material->Has(property)) {
        throw std::logic_error(fmt::format("Material doesn't have property named {}", property));
    }
    return {[=] { return static_cast<T>((*material.*get)(property)); },
            [=](T value) { (*material.*set)(property, static_cast<Value>(value)); }};
}

}  // namespace

Ref<Color> MaterialExtensions::ToColorRef(const MaterialRef& material) {
    return ToColourPropertyRef(material, "_Color");
}

Ref<int> MaterialExtensions::ToIntPropertyRef(const MaterialRef& material, const std::string& property) {
    return ToPropertyRef<int>(material, property, &Engine::Material::GetFloat, &Engine::Material::SetFloat);
}
Ref<float> MaterialExtensions::ToFloatPropertyRef(const MaterialRef& material, const std::string& property) {
    return ToPropertyRef<float>(material, property, &Engine::Material::GetFloat, &Engine::Material::SetFloat);
}
Ref<Vector4> MaterialExtensions::ToVectorPropertyRef(const MaterialRef& material, const std::string& property) {
    return ToPropertyRef<Vector4>(material, property, &Engine::Material::GetVector, &Engine::Material::SetVector);
}
Ref<Color> MaterialExtensions::ToColourPropertyRef(const MaterialRef& material, const std::string& property) {
    return ToPropertyRef<Color>(material, property, &Engine::Material::GetColor, &Engine::Material::SetColor);
}

}  // namespace CommandLibrary
