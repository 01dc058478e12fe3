#pragma once

#include "engine/graphics/Graphic.h"

namespace Corvex {

// Draws a progress bar with a shader that softens the end of the bar and lets it glow.
class EnergyBarRawImage : public Engine::Component {
public:
    float barProgress = 0.5f;   // from 0 to 1
    bool activeChange = true;   // if false, the shader keeps its values
    bool activeUpdate = true;   // updates the shader in every frame

    void UpdateShader();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    Engine::MaterialRef forceMaterial;   // if this is null, the graphic gets its own material
    std::string shader = "Bar";
    float alpha = 1, value2 = 0.975f, value3 = 0.5f, value4 = 1, value5 = 0;

    Engine::Handle<Engine::Graphic> graphic;
    Engine::MaterialRef defaultMaterial;
};

}  // namespace Corvex
