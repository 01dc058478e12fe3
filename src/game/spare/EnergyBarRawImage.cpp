#include "game/spare/EnergyBarRawImage.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(EnergyBarRawImage)

void EnergyBarRawImage::Describe(Engine::Fields& fields) {
    AUTHORED(fields, forceMaterial, shader, activeChange, activeUpdate, barProgress, alpha, value2, value3, value4,
             value5);
}

// Draws the graphic of this object with the bar's shader, until the component is disabled.
void EnergyBarRawImage::OnEnable() {
    graphic = GetComponent<Engine::Graphic>();
    if (!graphic) return;
    defaultMaterial = graphic->GetMaterial();
    graphic->SetMaterial(forceMaterial ? forceMaterial : std::make_shared<Engine::Material>());
    graphic->GetMaterial()->SetShader(shader);
    CallUpdate();
}

void EnergyBarRawImage::OnUpdate() {
    if (activeUpdate) CallUpdate();
}

// Passes the values of the bar to its shader, which only has numbers for them.
void EnergyBarRawImage::CallUpdate() {
    barProgress = std::clamp(barProgress, 0.0f, 1.0f);
    if (!activeChange || !graphic || !graphic->GetMaterial()) return;
    Engine::Material& material = *graphic->GetMaterial();
    material.SetFloat("_Alpha", 1 - alpha);   // 0 is opaque in the shader
    material.SetFloat("_Value1", barProgress);
    material.SetFloat("_Value2", 1 - value2);   // how soft the end of the filled part is
    material.SetFloat("_Value3", 1 - value3);   // how dark the empty part is
    material.SetFloat("_Value4", value4);       // brightness of the filled part
    material.SetFloat("_Value5", value5);       // how much the end of the filled part glows
}

void EnergyBarRawImage::OnDisable() {
    if (graphic) graphic->SetMaterial(defaultMaterial);
}

}  // namespace Corvex
