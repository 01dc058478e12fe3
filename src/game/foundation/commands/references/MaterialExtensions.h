#pragma once

#include "engine/graphics/Material.h"
#include "game/foundation/commands/references/ColorChannels.h"

namespace CommandLibrary {

// A shader property, given by its name or by its ID from Engine::GetShaderPropertyId().
class MaterialProperty {
public:
    MaterialProperty(std::string name) : name(std::move(name)) {}
    MaterialProperty(const char* name) : name(name) {}
    MaterialProperty(int id);

    const std::string& GetNameIfIn(const Engine::MaterialRef& material) const;   // throws if the material lacks the property

private:
    std::string name;
    std::optional<int> id;
};

// Changing a shared material affects all graphics that use it. To change only one graphic, use
// Graphic::GetOwnMaterial().
class MaterialExtensions : public ColorChannels<MaterialExtensions, Engine::MaterialRef> {
    using MaterialRef = Engine::MaterialRef;

public:
    static Ref<Color> ToColorRef(const MaterialRef& material);   // the image is multiplied with this color

    static Ref<int> ToIntPropertyRef(const MaterialRef& material, const MaterialProperty& property);
    static Ref<float> ToFloatPropertyRef(const MaterialRef& material, const MaterialProperty& property);
    static Ref<Vector4> ToVectorPropertyRef(const MaterialRef& material, const MaterialProperty& property);
    static Ref<Color> ToColourPropertyRef(const MaterialRef& material, const MaterialProperty& property);
};

}  // namespace CommandLibrary
