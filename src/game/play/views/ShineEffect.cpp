#include "game/play/views/ShineEffect.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex::Zuzivaz {
namespace {

constexpr float away = 1.5f;   // the light moves from this position across the picture to -away

}  // namespace

REGISTER_COMPONENT(ShineEffect)

void ShineEffect::Describe(Engine::Fields& fields) {
    AUTHORED(fields, duration, pause);
}

void ShineEffect::OnEnable() {
    renderer = GetComponent<Engine::SpriteRenderer>();
    elapsed = 0;
}

// During the pause, the picture has no material of its own. So it can be drawn together with other pictures,
// which is faster.
void ShineEffect::OnUpdate() {
    elapsed = std::fmod(elapsed + static_cast<float>(Engine::Clock::GetDelta()), duration + pause);
    if (elapsed < duration) {
        Show(away - 2 * away * elapsed / duration);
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
