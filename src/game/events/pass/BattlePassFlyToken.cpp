#include "game/events/pass/BattlePassFlyToken.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassFlyToken)

namespace {

constexpr double popUpTimeout = 1;   // in seconds, in case the animation doesn't call OnTokenPopUp()
constexpr double particlesLiveOn = 1;

}  // namespace

void BattlePassFlyToken::Describe(Engine::Fields& fields) {
    AUTHORED(fields, animator, curve, flyDuration, particle, tokenImg);
    fields.Method("OnTokenPopUp", &BattlePassFlyToken::OnTokenPopUp);
}

void BattlePassFlyToken::StartFly(const Engine::Transform& target, std::function<void()> onFinish) {
    StartRoutine(Fly(target.GetPosition(), std::move(onFinish)));
}

Engine::Routine BattlePassFlyToken::Fly(Engine::Vector3 targetPosition, std::function<void()> onFinish) {
    animator->Play("FlyTokenStart");
    const double latest = Engine::Clock::GetTime() + popUpTimeout;
    while (!isPopup && Engine::Clock::GetTime() < latest) co_await Engine::NextFrame{};
    const Engine::Vector3 start = GetTransform().GetPosition();
    for (float time = 0; time < flyDuration; time += static_cast<float>(Engine::Clock::GetDelta())) {
        const float way = std::clamp(curve.Evaluate(time / flyDuration), 0.0f, 1.0f);
        GetTransform().SetPosition(start + (targetPosition - start) * way);
        co_await Engine::NextFrame{};
    }
    GetTransform().SetPosition(targetPosition);
    particle->Stop();
    tokenImg->SetEnabled(false);
    onFinish();
    GetObject().Destroy(particlesLiveOn);
}

}  // namespace Corvex
