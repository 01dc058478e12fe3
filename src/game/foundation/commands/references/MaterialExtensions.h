#pragma once

#include "engine/graphics/Material.h"
#include "game/foundation/commands/references/ColorChannels.h"

namespace CommandLibrary {

// A value of a shader, by its name or its number (Engine::GetShaderPropertyId).
class MaterialProperty {
public:
    MaterialProperty(std::string name) : name(std::move(name)) {}
    MaterialProperty(const char* name) : name(name) {}
    MaterialProperty(int id);

    const std::string& CheckedIn(const Engine::MaterialRef& material) const;   // throws where the material doesn't have it

private:
    std::string name;
    std::optional<int> id;
};

// Shared materials change for all graphics that show them; take Graphic::GetOwnMaterial to change one graphic's.
class MaterialExtensions : public ColorChannels<MaterialExtensions, Engine::MaterialRef> {
    using MaterialRef = Engine::MaterialRef;

public:
    static Ref<Color> ToColorRef(const MaterialRef& material);   // what the whole picture is multiplied with

    static Ref<int> ToIntPropertyRef(const MaterialRef& material, const MaterialProperty& property);
    static Ref<float> ToFloatPropertyRef(const MaterialRef& material, const MaterialProperty& property);
    static Ref<Vector4> ToVectorPropertyRef(const MaterialRef& material, const MaterialProperty& property);
    static Ref<Color> ToColourPropertyRef(const MaterialRef& material, const MaterialProperty& property);
};

}  // namespace CommandLibrary
