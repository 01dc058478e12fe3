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

constexpr float hitToAngle = 55;        // degrees
constexpr float stiffness = 2200;       // of the spring: five swings a second …
constexpr float damping = 22;           // … of which three can be seen
constexpr double longestStep = 0.008;   // seconds: with longer ones it would swing up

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
    SetAngle(std::max(angle, hitToAngle));
}

void SpinWheelPointer::OnUpdate() {
    if (!isFree || (angle == 0 && speed == 0)) return;
    for (double left = Engine::Clock::GetDelta(); left > 0; left -= longestStep) {
        const float step = static_cast<float>(std::min(left, longestStep));
        speed -= (stiffness * angle + damping * speed) * step;
        angle += speed * step;
    }
    if (std::abs(angle) < 0.05f && std::abs(speed) < 1) angle = speed = 0;
    GetTransform().SetLocalEuler({0, 0, angle});
}

}  // namespace Corvex
