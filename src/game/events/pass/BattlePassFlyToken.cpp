#include "game/events/pass/BattlePassFlyToken.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassFlyToken)

namespace {

constexpr double popUpTimeout = 1;   // in seconds, in case the animation doesn't call OnTokenPopUp()
constexpr double secondsUntilParticlesAreGone = 1;

}  // namespace

void BattlePassFlyToken::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, animator, curve, flyDuration, particle, tokenImg);
    fields.AddMethod("OnTokenPopUp", &BattlePassFlyToken::OnTokenPopUp);
}

void BattlePassFlyToken::StartFly(const Engine::Transform& target, std::function<void()> onFinish) {
    StartRoutine(Fly(target.GetPosition(), std::move(onFinish)));
}

// Plays the animation in which the token pops up, and then moves the token to the progress bar. `onFinish` is called when it lands.
Engine::Routine BattlePassFlyToken::Fly(Engine::Vector3 targetPosition, std::function<void()> onFinish) {
    animator->Play("FlyTokenStart");
    const double timeout = Engine::Clock::GetTime() + popUpTimeout;
    while (!hasPoppedUp && Engine::Clock::GetTime() < timeout) co_await Engine::NextFrame{};
    const Engine::Vector3 start = GetTransform().GetPosition();
    for (float time = 0; time < flyDuration; time += static_cast<float>(Engine::Clock::GetDelta())) {
        const float shareOfWay = std::clamp(curve.Evaluate(time / flyDuration), 0.0f, 1.0f);
        GetTransform().SetPosition(start + (targetPosition - start) * shareOfWay);
        co_await Engine::NextFrame{};
    }
    GetTransform().SetPosition(targetPosition);
    particle->Stop();
    tokenImg->SetEnabled(false);
    onFinish();
    GetObject().Destroy(secondsUntilParticlesAreGone);
}

}  // namespace Corvex
