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
    LIST_FIELDS(fields, wheelTransform, rewardHolder, wedgeTemplate, lampController, pointer, wedgeBright, wedgeDark, wedgeJackpot,
                wedgeGray, stopSpinCurve, stopPointerCurve, stopSounds, soundJackpot, showsMultipliers, turnsLeft);
    // The templates use these names, although "Price" should be "Prize".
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

// Called in each frame. A spin of the wheel has three phases. First it turns until the player stops it, and until it is in the
// right position to brake. Then it brakes. Finally, it swings to and fro until it rests at the prize.
void SpinWheelView::OnUpdate() {
    if (!IsTurning()) return;
    const double seconds = Engine::Clock::GetDelta();
    phaseTime += seconds;
    const float angleBefore = angle;
    switch (phase) {
        case Phase::Turning: Accelerate(static_cast<float>(seconds)); break;
        case Phase::Braking: Brake(); break;
        default: Settle(); break;
    }
    // Until the wheel has braked, the lamps around it show where the jackpot is.
    const bool hasTurnedForward = angle > angleBefore;   // false when the wheel swings back
    if (lampController && phase != Phase::Settling && hasTurnedForward) LightLampsNearJackpot(angleBefore);
}

// There are lamps around the wheel. During a spin, those that the wedge with the jackpot passes light up. `angleBefore` is the
// wheel's angle in the previous frame.
void SpinWheelView::LightLampsNearJackpot(float angleBefore) {
    const float jackpotOnWheel = GetDegreesPerWedge() * static_cast<float>(draw.jackpotIndex);
    const float jackpotBefore = Wrap(angleBefore + jackpotOnWheel);   // from 0 to 360 degrees
    lampController->LightArc(jackpotBefore, jackpotBefore + angle - angleBefore);
}

// The first of three phases of a spin. The wheel turns faster and faster, up to its full speed. When the player stops it, it can't
// brake at once: the prize is already decided, and braking always takes the same distance. So the wheel first turns on to the angle
// where it has to start braking.
void SpinWheelView::Accelerate(float seconds) {
    wheelSpeed = std::min(wheelSpeed + fullSpeed / SpeedUpDuration * seconds, fullSpeed);
    const float step = wheelSpeed * seconds;   // how far the wheel turns in this frame, in degrees
    // The wheel isn't at the prize yet when it has braked. It moves there in the last phase, as `stopSpinCurve` describes.
    const float wedgesFromPrize = stopSpinCurve.Evaluate(0);   // at the beginning of the last phase
    const float brakingEnd = GetFinalAngle() + GetDegreesPerWedge() * wedgesFromPrize;
    const float distanceToBrakingStart = Wrap(brakingEnd - brakingDistance - angle);
    const bool startsToBrake = mustStop && wheelSpeed >= fullSpeed && step >= distanceToBrakingStart;
    if (!startsToBrake) {
        TurnTo(angle + step);
        BendPointerAtPegs();
        return;
    }
    phase = Phase::Braking;
    brakingStart = angle + distanceToBrakingStart;
    // The wheel reaches this angle during the frame, and brakes for the rest of the frame.
    phaseTime = (step - distanceToBrakingStart) / fullSpeed;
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
    phaseTime -= SlowDownDuration;           // how much time has passed since the end of braking
    if (pointer) pointer->DisablePhysic();   // from now on, Settle() bends the pointer
    // Plays the clicks of the last pegs (`stopSounds`) when they reach the pointer.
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
