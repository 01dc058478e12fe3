#include "game/spare/EnergyBarRawImage.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(EnergyBarRawImage)

void EnergyBarRawImage::Describe(Engine::Fields& fields) {
    AUTHORED(fields, forceMaterial, shader, activeChange, activeUpdate, barProgress, alpha, value2, value3, value4,
             value5);
}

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

void EnergyBarRawImage::CallUpdate() {
    barProgress = std::clamp(barProgress, 0.0f, 1.0f);
    if (!activeChange || !graphic || !graphic->GetMaterial()) return;
    Engine::Material& material = *graphic->GetMaterial();
    material.SetFloat("_Alpha", 1 - alpha);
    material.SetFloat("_Value1", barProgress);
    material.SetFloat("_Value2", 1 - value2);
    material.SetFloat("_Value3", 1 - value3);
    material.SetFloat("_Value4", value4);
    material.SetFloat("_Value5", value5);
}

void EnergyBarRawImage::OnDisable() {
    if (graphic) graphic->SetMaterial(defaultMaterial);
}

}  // namespace Corvex
