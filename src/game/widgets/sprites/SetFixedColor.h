#pragma once

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Corvex {

// Sets the colour of its object's pictures and texts to one of the game's standard colours.
class SetFixedColor : public Engine::Component {
public:
    enum class ColorType { None, UIButtonShadow, UIRedText };

    static Engine::Color GetColor(ColorType type);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    ColorType colorType = ColorType::None;
};

}  // namespace Corvex
