#include "game/play/views/ShineEffect.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex::Zuzivaz {
namespace {

constexpr float start = 1.5f, end = -1.5f;   // positions of the light, on both sides of the picture

}  // namespace

REGISTER_COMPONENT(ShineEffect)

void ShineEffect::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, duration, pause);
}

void ShineEffect::OnEnable() {
    renderer = GetComponent<Engine::SpriteRenderer>();
    elapsed = 0;
}

// Moves a light across the picture, again and again. During the pause, the picture has no material of its own, so that it can be
// drawn together with other pictures, which is faster.
void ShineEffect::OnUpdate() {
    elapsed = std::fmod(elapsed + static_cast<float>(Engine::Clock::GetDelta()), duration + pause);
    if (elapsed < duration) {
        Show(std::lerp(start, end, elapsed / duration));
    } else if (renderer->GetMaterial()) {
        renderer->SetMaterial(nullptr);
    }
}

void ShineEffect::Show(float position) {
    Engine::Material& material = renderer->GetOwnMaterial();
    material.SetShader("Shine");
    material.SetFloat("_Position", position);
}

void ShineEffect::OnDisable() {
    if (renderer) renderer->SetMaterial(nullptr);
}

}  // namespace Corvex::Zuzivaz
