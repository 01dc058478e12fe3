#pragma once

#include "engine/graphics/Material.h"
#include "game/foundation/commands/ColorChannels.h"

namespace CommandLibrary {

// Shared materials change for all graphics that show them; take Graphic::GetOwnMaterial to change one graphic's.
class MaterialExtensions : public ColorChannels<MaterialExtensions, Engine::MaterialRef> {
    using MaterialRef = Engine::MaterialRef;

public:
    static Ref<Color> ToColorRef(const MaterialRef& material);   // what the whole picture is multiplied with

    static Ref<int> ToIntPropertyRef(const MaterialRef& material, const std::string& property);
    static Ref<float> ToFloatPropertyRef(const MaterialRef& material, const std::string& property);
    static Ref<Vector4> ToVectorPropertyRef(const MaterialRef& material, const std::string& property);
    static Ref<Color> ToColourPropertyRef(const MaterialRef& material, const std::string& property);
};

}  // namespace CommandLibrary
