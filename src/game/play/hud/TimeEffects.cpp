#include "game/play/hud/TimeEffects.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/play/hud/GameUIManager.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::FromEuler;

REGISTER_COMPONENT(TimeEffect)
REGISTER_COMPONENT(TimedLevelEffect)

void TimeEffect::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, timeText, meteor, timeToTarget);
    fields.AddMethod("OnEndReached", &TimeEffect::OnEndReached);
}

std::string TimeEffect::DescribeExtraTime(float seconds) {
    const auto time = std::chrono::duration_cast<Extension::TimeSpan>(std::chrono::duration<float>(seconds));
    return TimeHelper::GenerateTimeString("+", time, /*postLabel=*/"", /*useFullWords=*/false, /*addOne=*/false);
}

// When the player wins extra time in a level, a meteor flies to the clock that shows the remaining time. Tells this effect, which
// starts a bit later, where the clock is, and how many seconds the player has won.
void TimeEffect::Prepare(float seconds, GameUIManager& gameUi) {
    const auto middleOfClock = gameUi.GetTimeGoalTransform();
    clock = middleOfClock->GetParent();
    cameraUse = gameUi.UseEffectsCamera();   // a token that keeps this camera on as long as the effect exists
    // One camera draws the clock, and another one the meteor. Each has its own coordinates, so convert the position.
    const Engine::Vector2 clockOnScreen = gameUi.GetMainCam()->WorldToScreen(middleOfClock->GetPosition());
    target = gameUi.GetEffectsCamera()->ScreenToWorld(clockOnScreen);
    timeText->SetText(DescribeExtraTime(seconds));
}

// Called by the animation that shows the meteor, when the meteor is ready to fly.
void TimeEffect::OnEndReached() { Commands::RunOn(FlyToClock(), *this); }

// Lets the meteor fly to the clock, where the number of seconds appears and fades out.
CommandEnumerator TimeEffect::FlyToClock() {
    co_yield Commands::Parallel(Commands::MoveTo(meteor, target, timeToTarget), ShakeClockOnImpact());   // waits for the meteor
    timeText->GetTransform().SetPosition(target);
    timeText->SetAlpha(1);
    co_yield Commands::Parallel(Commands::MoveBy(timeText, {0, -2, 0}, 1), Commands::AlphaTo(timeText, 0, 1));
    GetObject().Destroy();
}

// Waits until the meteor has almost reached the clock, and then lets the clock bounce.
CommandEnumerator TimeEffect::ShakeClockOnImpact() {
    co_yield Commands::WaitForSecondsIfAny(timeToTarget - 0.05);   // does nothing if timeToTarget is shorter than that
    co_yield Commands::ScaleTo(clock, 0.9f, 0.1, Ease::InOutBounce());
    co_yield Commands::ScaleTo(clock, 1.2f, 0.2, Ease::InOutBounce());
    co_yield Commands::ScaleTo(clock, 1, 0.1, Ease::OutSin());
}

void TimedLevelEffect::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, clock);
    fields.AddMethod("TimerImpact", &TimedLevelEffect::TimerImpact);
}

void TimedLevelEffect::SetTimer(Engine::Handle<Engine::Transform> newTimer) {
    timer = newTimer;
    Commands::RunOn(FlyToTimer(), *this);
}

// Points out the time limit at the start of a level. `clock` rings in the middle of the screen, and then flies to `timer`, which
// shows the remaining time.
CommandEnumerator TimedLevelEffect::FlyToTimer() {
    clock->SetAnchoredPosition({0, 0});
    clock->SetLocalScale({1, 1, 1});
    clock->SetLocalRotation(FromEuler({0, 0, 0}));
    co_yield Commands::WaitForSeconds(0.3);
    for (int i = 0; i < 6; ++i) {
        co_yield Commands::RotateToZ(clock, -15, 0.15, Ease::InOutSin(), /*isLocalSpace=*/true);
        co_yield Commands::RotateToZ(clock, 15, 0.15, Ease::InOutSin(), /*isLocalSpace=*/true);
    }
    co_yield Commands::Parallel(Commands::MoveTo(clock, timer->GetPosition(), 0.4, Ease::InSin()),
                                Commands::ScaleTo(clock, 0.3f, 0.4, Ease::OutSin()),
                                Commands::RotateToZ(clock, 0, 0.3, Ease::InSin(), /*isLocalSpace=*/true));
    clock->SetLocalScale({0, 0, 0});
    const Engine::Handle<Engine::Transform> icon = timer->GetParent();
    co_yield Commands::ScaleTo(icon, 0.85f, 0.2, Ease::OutBounce());
    co_yield Commands::ScaleTo(icon, 1, 0.15, Ease::OutBounce());
    GetObject().Destroy();
}

void TimedLevelEffect::TimerImpact() {
    Commands::RunOn(Commands::Sequence(Commands::ScaleTo(timer, 0.85f, 0.3, Ease::OutBounce()),
                                       Commands::ScaleTo(timer, 1, 0.2, Ease::OutBounce())),
                    *this);
}

}  // namespace Corvex::Zuzivaz
