#include "game/popups/rewards/RewardFlyObject.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;

REGISTER_COMPONENT(RewardFlyObject)
REGISTER_COMPONENT(RewardMultiplier)

namespace {

constexpr double trailDuration = 1;
constexpr double minLegDuration = 0.01;
constexpr double minWait = 0.001;

void Call(const RewardFlyObject::Action& action, RewardFlyObject& icon) {
    if (action) action(icon);
}

}  // namespace

void RewardFlyObject::Describe(Engine::Fields& fields) {
    AUTHORED(fields, itemCreator, flyPositionCurve, lastMoveScaleCurve, animator, particle, increaseParticle,
             rewardHolder, usingCurveAnimation);
}

void RewardFlyObject::OnCreate() {
    ASSERT_PRESENT(itemCreator, animator);
}

void RewardFlyObject::FlyToObject(Handle<Engine::SceneObject> target, Flight flight) {
    const auto atMid = [this, onArriveMid = flight.onArriveMid, hides = hideAfterMid] {
        Call(onArriveMid, *this);
        if (hides) Hide();
    };
    Commands::RunOn(
        Commands::Sequence(FlyToPosBouncy(flight.midPos, flight.speedToMid), Commands::Do(atMid),
                           Commands::WaitForSecondsSafe(flight.waitInterval), FlyBouncy(target, flight.speedToObject),
                           Commands::Do([this, action = flight.afterAnimation] { Arrive(action); })),
        *this);
}

void RewardFlyObject::FlyToMidpoint(Vector3 midPos, float speedToMid, Action onArriveMid) {
    const auto atMid = [this, onArriveMid = std::move(onArriveMid), hides = hideAfterMid] {
        Call(onArriveMid, *this);
        if (hides) Hide();
    };
    Commands::RunOn(Commands::Sequence(FlyToPosBouncy(midPos, speedToMid), Commands::Do(atMid)), *this);
}

void RewardFlyObject::FlyToTarget(Handle<Engine::SceneObject> target, float speedToObject, Action afterAnimation) {
    Commands::RunOn(Commands::Sequence(FlyBouncy(target, speedToObject), Commands::Do([this, afterAnimation] {
                                           Arrive(afterAnimation);
                                       })),
                    *this);
}

void RewardFlyObject::FlyTo(std::vector<Leg> legs, double waitInterval, Action afterAnimation) {
    Commands::RunOn(FlyThrough(std::move(legs), waitInterval, std::move(afterAnimation)), *this);
}

CommandEnumerator RewardFlyObject::FlyToPosBouncy(Vector3 targetPos, float speed) {
    const Vector3 start = GetTransform().GetPosition();
    const double duration = std::max<double>(glm::distance(start, targetPos) / speed, minLegDuration);
    co_yield Commands::MoveTo(*this, start - 0.2f * (targetPos - start), 0.2 * duration, Ease::InOutSin());
    co_yield Commands::WaitForSeconds(0.1 * duration);
    co_yield Commands::MoveTo(*this, targetPos, 0.7 * duration, Ease::InOutSin());
}

// Ends immediately if the target has been destroyed.
CommandEnumerator RewardFlyObject::FlyBouncy(Handle<Engine::SceneObject> target, float speed) {
    if (!target) co_return;
    const Vector3 targetPos = target->GetTransform().GetPosition();
    const double duration =
        std::max<double>(glm::distance(GetTransform().GetPosition(), targetPos) / speed, minLegDuration);
    co_yield Commands::Parallel(FlyToPosBouncy(targetPos, speed),
                                usingCurveAnimation ? ScaleByCurve(duration) : Commands::None());
}

CommandDelegate RewardFlyObject::ScaleByCurve(double duration) {
    return Commands::Duration(
        [this](double t) {
            const float scale = lastMoveScaleCurve.Evaluate(static_cast<float>(t));
            GetTransform().SetLocalScale({scale, scale, 1});
        },
        duration);
}

CommandEnumerator RewardFlyObject::FlyThrough(std::vector<Leg> legs, double waitInterval, Action afterAnimation) {
    animator->Play("RewardFlyStart");
    for (std::size_t i = 0; i < legs.size(); ++i) {
        const bool isLast = i + 1 == legs.size();
        if (isLast && !usingCurveAnimation) animator->CrossFade("RewardFlyEnd", 0.1f);
        const Vector3 start = GetTransform().GetPosition(), target = legs[i].target;
        const double duration = std::max<double>(glm::distance(start, target) / legs[i].speed, minLegDuration);
        const auto move = [this, start, target](double t) {
            const float share = std::clamp(flyPositionCurve.Evaluate(static_cast<float>(t)), 0.0f, 1.0f);
            GetTransform().SetPosition(glm::mix(start, target, share));
        };
        co_yield Commands::Parallel(Commands::Duration(move, duration),
                                    isLast && usingCurveAnimation ? ScaleByCurve(duration) : Commands::None());
        if (!isLast) co_yield Commands::WaitForSeconds(std::max(waitInterval, minWait));
    }
    Arrive(afterAnimation);
}

void RewardFlyObject::Hide() {
    if (rewardHolder) rewardHolder->SetActive(false);
}

void RewardFlyObject::Arrive(const Action& afterAnimation) {
    StopParticles();
    Hide();
    Call(afterAnimation, *this);
    GetObject().Destroy(trailDuration);
}

void RewardMultiplier::Describe(Engine::Fields& fields) { AUTHORED(fields, amountText); }

}  // namespace Corvex
