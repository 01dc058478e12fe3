#include "game/events/wheel/SpinWheelPointer.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Transform.h"
#include "game/foundation/commands/Commands.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(SpinWheelPointer)

namespace {

constexpr float hitAngle = 55;      // in degrees
constexpr float stiffness = 2200;   // of the spring; the pointer swings about seven times a second
constexpr float damping = 22;       // makes each swing about a fifth as wide as the one before
constexpr double maxStep = 0.008;   // in seconds; in steps of more than 0.03 seconds, the swings would grow

}  // namespace

void SpinWheelPointer::OnEnable() {
    DisablePhysic();
    SetAngle(0);
}

void SpinWheelPointer::SetAngle(float newAngle) {
    angle = newAngle;
    speed = 0;
    GetTransform().SetLocalEuler({0, 0, angle});
}

void SpinWheelPointer::PointerJump(bool playSound) {
    if (playSound) Commands::RunOn(Commands::PlayRandomAudio(SoundEffectType::SpinWheelHit), *this);
    SetAngle(std::max(angle, hitAngle));
}

// Lets the pointer swing back like a damped spring, after a peg of the wheel has bent it.
void SpinWheelPointer::OnUpdate() {
    const bool isAtRest = angle == 0 && speed == 0;
    if (!canSwing || isAtRest) return;
    for (double left = Engine::Clock::GetDelta(); left > 0; left -= maxStep) {
        const float step = static_cast<float>(std::min(left, maxStep));
        speed -= (stiffness * angle + damping * speed) * step;
        angle += speed * step;
    }
    if (std::abs(angle) < 0.05f && std::abs(speed) < 1) angle = speed = 0;
    GetTransform().SetLocalEuler({0, 0, angle});
}

}  // namespace Corvex
