#include "game/spare/EnergyBarRawImage.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(EnergyBarRawImage)

void EnergyBarRawImage::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, forceMaterial, shader, activeChange, activeUpdate, barProgress, alpha, value2, value3, value4, value5);
}

// Draws the graphic of this object with the shader of the bar, until the component is disabled. This needs another material: the
// one from the template (`forceMaterial`), or else a new one.
void EnergyBarRawImage::OnEnable() {
    graphic = GetComponent<Engine::Graphic>();
    if (!graphic) return;
    defaultMaterial = graphic->GetMaterial();
    graphic->SetMaterial(forceMaterial ? forceMaterial : std::make_shared<Engine::Material>());
    graphic->GetMaterial()->SetShader(shader);
    UpdateShader();
}

void EnergyBarRawImage::OnUpdate() {
    if (activeUpdate) UpdateShader();
}

// Passes the look of the bar to its shader, unless the template has turned that off (`activeChange`). Templates and the shader only
// have numbers for the values.
void EnergyBarRawImage::UpdateShader() {
    barProgress = std::clamp(barProgress, 0.0f, 1.0f);
    if (!activeChange || !graphic || !graphic->GetMaterial()) return;
    const float transparency = 1 - alpha, softnessOfEnd = 1 - value2, darknessOfEmptyPart = 1 - value3;
    const float brightness = value4, glowOfEnd = value5;
    Engine::Material& material = *graphic->GetMaterial();
    material.SetFloat("_Alpha", transparency);   // in this shader, 0 is opaque
    material.SetFloat("_Value1", barProgress);
    material.SetFloat("_Value2", softnessOfEnd);
    material.SetFloat("_Value3", darknessOfEmptyPart);
    material.SetFloat("_Value4", brightness);
    material.SetFloat("_Value5", glowOfEnd);
}

void EnergyBarRawImage::OnDisable() {
    if (graphic) graphic->SetMaterial(defaultMaterial);
}

}  // namespace Corvex
