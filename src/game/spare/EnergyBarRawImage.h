#pragma once

#include "engine/graphics/Graphic.h"

namespace Corvex {

// Fills its object's picture with a shader, which softens the end and lets it glow.
class EnergyBarRawImage : public Engine::Component {
public:
    float barProgress = 0.5f;   // 0 to 1
    bool activeChange = true;   // passes its values to the shader
    bool activeUpdate = true;   // each frame

    void CallUpdate();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    Engine::MaterialRef forceMaterial;   // shared with others; none: its own
    std::string shader = "Bar";
    float alpha = 1, value2 = 0.975f, value3 = 0.5f, value4 = 1, value5 = 0;

    Engine::Handle<Engine::Graphic> graphic;
    Engine::MaterialRef defaultMaterial;
};

}  // namespace Corvex
