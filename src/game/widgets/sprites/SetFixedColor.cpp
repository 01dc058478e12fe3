#include "game/widgets/sprites/SetFixedColor.h"

#include "engine/core/Log.h"
#include "engine/graphics/Graphic.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(SetFixedColor)

void SetFixedColor::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, colorType); }

void SetFixedColor::OnCreate() {
    for (auto& component : GetObject().GetComponents()) {
        if (auto* graphic = dynamic_cast<Engine::Graphic*>(component.get())) graphic->SetColor(GetColor(colorType));
    }
}

// Returns one of the game's standard colours. Red, green, blue and opacity are from 0 to 1.
Engine::Color SetFixedColor::GetColor(ColorType type) {
    switch (type) {
        case ColorType::UIButtonShadow: return {0x4A / 255.0f, 0xC2 / 255.0f, 1, 0xBB / 255.0f};
        case ColorType::UIRedText: return {0xCE / 255.0f, 0x37 / 255.0f, 0x27 / 255.0f, 1};
        case ColorType::None: break;
    }
    Engine::Log::Warning("Type : {} not definied in SetFixedColor::GetColor!", Engine::ToName(type));
    return Engine::Color::Black();
}

}  // namespace Corvex
