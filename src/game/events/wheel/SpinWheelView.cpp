#include "game/events/wheel/SpinWheelView.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(SpinWheelView)

namespace {

constexpr float fullSpeed = 370, speedOfArrival = 10;   // in degrees per second
constexpr float SpeedUpDuration = 1, SlowDownDuration = 0.8f;
constexpr float brakingDistance = (fullSpeed + speedOfArrival) / 2 * SlowDownDuration;
constexpr double StopTime = 3;
constexpr double SoundTimes[] = {0.1, 0.6, 1.5};          // seconds from the end of braking to the clicks of the last pegs
constexpr double secondsUntilPrizeRises = 2.2;
// The pointer springs back when a peg has passed it by this angle, in degrees.
constexpr float pegLag = 2.5f;
constexpr float bendOfPointer = 45;
constexpr int wedgesOfArt = 8;                            // the wedge pictures are drawn for a wheel with this many wedges

float Wrap(float degrees) { return degrees - 360 * std::floor(degrees / 360); }

// Returns how wide a wedge has to be, compared to its picture. The picture fits a wheel with 8 wedges (wedgesOfArt). The outer
// width of a wedge is proportional to the tangent of half its angle. With fewer than 3 wedges, it would be infinite.
float GetWidthOfWedge(int wedgeCount) {
    const auto getTangentOfHalfAngle = [](int count) { return std::tan(std::numbers::pi_v<float> / static_cast<float>(count)); };
    return getTangentOfHalfAngle(std::max(wedgeCount, 3)) / getTangentOfHalfAngle(wedgesOfArt);
}

}  // namespace

void SpinWheelView::Describe(Engine::Fields& fields) {
    AUTHORED(fields, wheelTransform, rewardHolder, wedgeTemplate, lampController, pointer, wedgeBright, wedgeDark, wedgeJackpot,
             wedgeGray, stopSpinCurve, stopPointerCurve, stopSounds, soundJackpot, showsMultipliers, turnsLeft);
    // The templates contain these misspelt names.
    fields("soundPriceShow", soundPrizeShown);
    fields("soundPriceLift", soundPrizeRises);
}

void SpinWheelView::OnCreate() { ASSERT_PRESENT(wheelTransform, rewardHolder, wedgeTemplate); }

void SpinWheelView::OnEnable() {
    phase = Phase::Resting;
    TurnTo(0);
}

// --- Creating the wedges

// Builds the wheel for a new draw, which decides the prizes and the result.
void SpinWheelView::Prepare(SpinDraw newDraw) {
    RemoveHighlight();
    for (const auto& wedge : wedges) wedge->GetObject().Destroy();
    wedges.clear();
    draw = std::move(newDraw);
    for (int i = 0; i < std::ssize(draw.wedges); ++i) wedges.emplace_back(&CreateWedge(i));
    TurnTo(0);
}

// Creates a wedge with its prize. The wheel can have any number of wedges, so the wedge's picture is stretched to the width that it
// needs.
SpinWheelWedgeBG& SpinWheelView::CreateWedge(int index) {
    SpinWheelWedgeBG& wedge = Engine::SceneObject::Instantiate(wedgeTemplate, rewardHolder.Get());
    const int count = static_cast<int>(draw.wedges.size());
    wedge.GetTransform().SetLocalEuler({0, 0, -GetDegreesPerWedge() * static_cast<float>(index)});
    const auto& reward = draw.wedges[index];
    const bool isJackpot = reward && reward->wedgeType == LuckyWheel::WedgeType::White;
    wedge.SetWedge(isJackpot ? wedgeJackpot : index % 2 ? wedgeDark : wedgeBright);
    wedge.SetWidth(GetWidthOfWedge(count));
    wedge.ShowPrize(reward ? std::optional(draw.prizes[index]) : std::nullopt,
                    reward && showsMultipliers ? std::optional(reward->multiplier) : std::nullopt);
    return wedge;
}

void SpinWheelView::RemoveHighlight() {
    if (highlight) highlight->GetObject().Destroy();
    highlight = nullptr;
}

// Makes the wedge of the first prize grey, and lets the second prize win.
void SpinWheelView::PrepareRespin() {
    RemoveHighlight();
    GetWinWedge().SetWedge(wedgeGray);
    draw.winIndex = draw.respinIndex;
    draw.respinIndex = -1;   // there is no third spin
    ShowIdle();
}

void SpinWheelView::ShowIdle() {
    if (lampController) lampController->ShowIdleAnimation();
    if (pointer) pointer->EnablePhysic();
}

// --- Turning the wheel

// Starts the wheel. It turns until StopSpin() is called, and then stops at the wedge that the draw has chosen.
void SpinWheelView::StartSpin() {
    if (IsTurning()) return;
    RemoveHighlight();
    phase = Phase::Turning;
    mustStop = false;
    wheelSpeed = 0;
    if (lampController) lampController->ShowSpinAnimation();
}

float SpinWheelView::GetFinalAngle() const {
    const float prize = GetDegreesPerWedge() * static_cast<float>(draw.winIndex);
    return turnsLeft ? prize : -prize;
}

// Turns the wheel. A spin has three phases: the wheel turns until it can brake in time for its prize, then it brakes, and finally
// it settles at the prize. Until then, the lamps shine wherever the jackpot passes them.
void SpinWheelView::OnUpdate() {
    if (!IsTurning()) return;
    phaseTime += Engine::Clock::GetDelta();
    const float angleBefore = angle;
    switch (phase) {
        case Phase::Turning: Accelerate(static_cast<float>(Engine::Clock::GetDelta())); break;
        case Phase::Braking: Brake(); break;
        default: Settle(); break;
    }
    const bool hasMovedOn = angle > angleBefore;
    if (lampController && phase != Phase::Settling && hasMovedOn) {
        // Wrap the angle, because `angleBefore` can be negative at the start of a spin.
        const float jackpotBefore = Wrap(angleBefore + GetDegreesPerWedge() * static_cast<float>(draw.jackpotIndex));
        lampController->LightArc(jackpotBefore, jackpotBefore + angle - angleBefore);
    }
}

// The first of three phases: the wheel turns faster and faster, up to its full speed. When the player has stopped it, it first goes
// on to the place where it has to brake. The second phase is braking, which always takes the same distance. Finally, Settle() moves
// the wheel to its prize.
void SpinWheelView::Accelerate(float seconds) {
    wheelSpeed = std::min(wheelSpeed + fullSpeed / SpeedUpDuration * seconds, fullSpeed);
    const float step = wheelSpeed * seconds;   // in degrees, like all angles and distances here
    // Braking ends where the curve begins along which Settle() moves the wheel.
    const float brakingEnd = GetFinalAngle() + GetDegreesPerWedge() * stopSpinCurve.Evaluate(0);
    const float wayToBrakingStart = Wrap(brakingEnd - brakingDistance - angle);
    const bool reachesBrakingStart = wheelSpeed >= fullSpeed && step >= wayToBrakingStart;
    if (!mustStop || !reachesBrakingStart) {
        TurnTo(angle + step);
        return BendPointerAtPegs();
    }
    // The wheel starts to brake in the middle of this frame, so the rest of the frame already belongs to the braking.
    phase = Phase::Braking;
    phaseTime = (step - wayToBrakingStart) / fullSpeed;
    brakingStart = angle + wayToBrakingStart;
    Brake();
}

// Slows down at a constant rate. Afterwards, the wheel only turns slowly, and the last pegs click past the pointer.
void SpinWheelView::Brake() {
    const float time = std::min(static_cast<float>(phaseTime), SlowDownDuration);
    constexpr float deceleration = (fullSpeed - speedOfArrival) / SlowDownDuration;
    TurnTo(brakingStart + fullSpeed * time - deceleration / 2 * time * time);
    BendPointerAtPegs();
    if (time < SlowDownDuration) return;
    phase = Phase::Settling;
    phaseTime -= SlowDownDuration;
    if (pointer) pointer->DisablePhysic();   // from now on, Settle() bends the pointer
    for (std::size_t i = 0; i < std::min(stopSounds.size(), std::size(SoundTimes)); ++i) {
        Commands::RunOn(Commands::Delayed(SoundTimes[i], Commands::PlayAudio(stopSounds[i])), *this);
    }
}

// The wheel almost passes the next peg, rolls back, and rests with the prize at the top. Two curves describe how the wheel and the
// pointer move.
void SpinWheelView::Settle() {
    const auto share = static_cast<float>(std::min(phaseTime / StopTime, 1.0));
    TurnTo(GetFinalAngle() + GetDegreesPerWedge() * stopSpinCurve.Evaluate(share));
    if (pointer) pointer->SetAngle(stopPointerCurve.Evaluate(share) * bendOfPointer);
    if (share < 1) return;
    phase = Phase::Resting;
    if (pointer) pointer->EnablePhysic();
}

void SpinWheelView::TurnTo(float newAngle) {
    angle = newAngle;
    wheelTransform->SetLocalEuler({0, 0, turnsLeft ? Wrap(angle) : -Wrap(angle)});
}

// There is a peg between each two wedges, half a wedge away from their prizes. When a peg has passed the top by `pegLag` degrees,
// the pointer clicks and springs back.
void SpinWheelView::BendPointerAtPegs() {
    const int peg = static_cast<int>(std::floor((angle - pegLag) / GetDegreesPerWedge() - 0.5f));
    const bool hasPassedPeg = peg != lastPeg;
    lastPeg = peg;
    if (hasPassedPeg && pointer) pointer->PointerJump(/*playSound=*/true);
}

// --- After the spin

// Highlights the wedge that has won. The jackpot has its own lights and sound. Only the outer wheel has lamps and sounds. A small
// wheel inside of it turns at the same time.
void SpinWheelView::Celebrate() {
    highlight = &GetWinWedge().ShowHighlight(draw.IsJackpot());
    const bool isInnerWheel = !lampController;
    if (isInnerWheel) return;
    draw.IsJackpot() ? lampController->ShowJackpotAnimation() : lampController->ShowRewardAnimation();
    Commands::RunOn(Commands::Sequence(Commands::PlayAudio(draw.IsJackpot() ? soundJackpot : soundPrizeShown),
                                       Commands::WaitForSeconds(secondsUntilPrizeRises), Commands::PlayAudio(soundPrizeRises)),
                    *this);
}

}  // namespace Corvex
