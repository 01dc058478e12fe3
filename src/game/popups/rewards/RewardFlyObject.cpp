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

constexpr double trailDuration = 1;   // all durations are in seconds
constexpr double minLegDuration = 0.01;
constexpr double minWait = 0.001;

double GetFlightDuration(Engine::Vector3 start, Engine::Vector3 target, float speed) {
    return std::max<double>(glm::distance(start, target) / speed, minLegDuration);
}

void Call(const RewardFlyObject::Action& action, RewardFlyObject& icon) {
    if (action) action(icon);
}

}  // namespace

void RewardFlyObject::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, itemCreator, flyPositionCurve, lastMoveScaleCurve, animator, particle, increaseParticle, rewardHolder,
                usingCurveAnimation);
}

void RewardFlyObject::OnCreate() {
    ASSERT_PRESENT(itemCreator, animator);
}

// This class is the icon of a reward. It flies to a point where the player can see it well, pauses there, and then flies to
// `target`, for example the counter of the player's gold.
void RewardFlyObject::FlyToObject(Handle<Engine::SceneObject> target, Flight flight) {
    // If `hideAfterMid` was set before the flight, the icon becomes invisible at the first point.
    const auto arriveAtMidpoint = [this, onArriveMid = flight.onArriveMid, mustHide = hideAfterMid] {
        Call(onArriveMid, *this);
        if (mustHide) Hide();
    };
    const auto arriveAtTarget = [this, afterAnimation = flight.afterAnimation] { Arrive(afterAnimation); };
    Commands::RunOn(Commands::Sequence(SwingTo(flight.midPos, flight.speedToMid), Commands::Do(arriveAtMidpoint),
                                       Commands::WaitForSecondsIfAny(flight.waitInterval),
                                       SwingToTarget(target, flight.speedToObject), Commands::Do(arriveAtTarget)),
                    *this);
}

// Flies to a point where the player can see the reward, and stays there. FlyToTarget() continues the flight.
void RewardFlyObject::FlyToMidpoint(Vector3 midPos, float speedToMid, Action onArriveMid) {
    const auto arriveAtMidpoint = [this, onArriveMid = std::move(onArriveMid), mustHide = hideAfterMid] {
        Call(onArriveMid, *this);
        if (mustHide) Hide();
    };
    Commands::RunOn(Commands::Sequence(SwingTo(midPos, speedToMid), Commands::Do(arriveAtMidpoint)), *this);
}

void RewardFlyObject::FlyToTarget(Handle<Engine::SceneObject> target, float speedToObject, Action afterAnimation) {
    const auto arrive = [this, afterAnimation] { Arrive(afterAnimation); };
    Commands::RunOn(Commands::Sequence(SwingToTarget(target, speedToObject), Commands::Do(arrive)), *this);
}

void RewardFlyObject::FlyTo(std::vector<Leg> legs, double waitInterval, Action afterAnimation) {
    Commands::RunOn(FlyThrough(std::move(legs), waitInterval, std::move(afterAnimation)), *this);
}

// Swings back a little before it moves forward, as if it gained momentum.
CommandEnumerator RewardFlyObject::SwingTo(Vector3 targetPosition, float speed) {
    const Vector3 start = GetTransform().GetPosition();
    const double duration = GetFlightDuration(start, targetPosition, speed);
    co_yield Commands::MoveTo(*this, start - 0.2f * (targetPosition - start), 0.2 * duration, Ease::InOutSin());
    co_yield Commands::WaitForSeconds(0.1 * duration);
    co_yield Commands::MoveTo(*this, targetPosition, 0.7 * duration, Ease::InOutSin());
}

// Flies to the target like SwingTo(). If the template has a curve for the icon's size, the size changes during the flight. Does
// nothing if the target is gone.
CommandEnumerator RewardFlyObject::SwingToTarget(Handle<Engine::SceneObject> target, float speed) {
    if (!target) co_return;
    const Vector3 targetPosition = target->GetTransform().GetPosition();
    const double duration = GetFlightDuration(GetTransform().GetPosition(), targetPosition, speed);
    const auto changeSize = usingCurveAnimation ? ScaleByCurve(duration) : Commands::None();
    co_yield Commands::Parallel(SwingTo(targetPosition, speed), changeSize);
}

CommandDelegate RewardFlyObject::ScaleByCurve(double duration) {
    const auto scaleTo = [this](double progress) {
        const float scale = lastMoveScaleCurve.Evaluate(static_cast<float>(progress));
        GetTransform().SetLocalScale({scale, scale, 1});
    };
    return Commands::Duration(scaleTo, duration);
}

// This class is the icon of a reward. It flies in several legs to its counter, with a pause after each but the last. On the last
// leg, it also changes its size.
CommandEnumerator RewardFlyObject::FlyThrough(std::vector<Leg> legs, double waitInterval, Action afterAnimation) {
    animator->Play("RewardFlyStart");
    for (std::size_t i = 0; i < legs.size(); ++i) {
        const double duration = GetFlightDuration(GetTransform().GetPosition(), legs[i].target, legs[i].speed);
        const bool isLast = i + 1 == legs.size();
        const auto move = MoveByCurve(legs[i].target, duration);
        const auto changeSize = isLast ? ChangeSizeOnLastLeg(duration) : Commands::None();
        co_yield Commands::Parallel(move, changeSize);
        if (!isLast) co_yield Commands::WaitForSeconds(std::max(waitInterval, minWait));
    }
    Arrive(afterAnimation);
}

// Moves the icon in a straight line. The template has a curve that says how fast it is at each moment.
CommandDelegate RewardFlyObject::MoveByCurve(Vector3 target, double duration) {
    const auto move = [this, start = GetTransform().GetPosition(), target](double progress) {
        const float travelled = std::clamp(flyPositionCurve.Evaluate(static_cast<float>(progress)), 0.0f, 1.0f);
        GetTransform().SetPosition(glm::mix(start, target, travelled));
    };
    return Commands::Duration(move, duration);
}

// Changes the icon's size while it flies to its counter. Depending on the template, a curve or an animation does that.
CommandDelegate RewardFlyObject::ChangeSizeOnLastLeg(double duration) {
    if (usingCurveAnimation) return ScaleByCurve(duration);
    animator->CrossFade("RewardFlyEnd", 0.1f);   // runs by itself
    return Commands::None();
}

void RewardFlyObject::Hide() {
    if (rewardHolder) rewardHolder->SetActive(false);
}

void RewardFlyObject::Arrive(const Action& afterAnimation) {
    StopParticles();
    Hide();
    Call(afterAnimation, *this);
    GetObject().Destroy(trailDuration);   // the icon's trail is still visible
}

void RewardMultiplier::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, amountText); }

}  // namespace Corvex
