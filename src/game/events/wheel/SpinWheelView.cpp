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

constexpr float TargetSpeed = 370, speedOfArrival = 10;   // in degrees per second
constexpr float SpeedUpDuration = 1, SlowDownDuration = 0.8f;
constexpr float brakingDistance = (TargetSpeed + speedOfArrival) / 2 * SlowDownDuration;
constexpr double StopTime = 3;
constexpr double SoundTimes[] = {0.1, 0.6, 1.5};          // seconds from the end of braking to the clicks of the last pegs
constexpr double SoundLiftTime = 2.2;
// The pointer springs back when a peg has passed it by this angle, in degrees.
constexpr float pegLag = 2.5f;
constexpr float bendOfPointer = 45;
constexpr int wedgesOfArt = 8;                            // the wedge pictures are drawn for a wheel with this many wedges

float Wrap(float degrees) { return degrees - 360 * std::floor(degrees / 360); }

}  // namespace

void SpinWheelView::Describe(Engine::Fields& fields) {
    AUTHORED(fields, wheelTransform, rewardHolder, wedgeTemplate, lampController, pointer, wedgeBright, wedgeDark, wedgeJackpot,
             wedgeGray, stopSpinCurve, stopPointerCurve, stopSounds, soundPriceShow, soundPriceLift, soundJackpot, showsMultipliers,
             turnsLeft);
}

void SpinWheelView::OnCreate() { ASSERT_PRESENT(wheelTransform, rewardHolder, wedgeTemplate); }

void SpinWheelView::OnEnable() {
    phase = Phase::Resting;
    TurnTo(0);
}

// --- Creating the wedges

void SpinWheelView::Prepare(SpinDraw newDraw) {
    RemoveHighlight();
    for (const auto& wedge : wedges) wedge->GetObject().Destroy();
    wedges.clear();
    draw = std::move(newDraw);
    for (int i = 0; i < std::ssize(draw.wedges); ++i) wedges.emplace_back(&CreateWedge(i));
    TurnTo(0);
}

SpinWheelWedgeBG& SpinWheelView::CreateWedge(int index) {
    SpinWheelWedgeBG& wedge = Engine::SceneObject::Instantiate(wedgeTemplate, rewardHolder.Get());
    const int count = static_cast<int>(draw.wedges.size());
    wedge.GetTransform().SetLocalEuler({0, 0, static_cast<float>(-index * (360 / count))});
    const auto& reward = draw.wedges[index];
    const bool isJackpot = reward && reward->wedgeType == LuckyWheel::WedgeType::White;
    const float width =
        std::tan(std::numbers::pi_v<float> / std::max(count, 3)) / std::tan(std::numbers::pi_v<float> / wedgesOfArt);
    wedge.SetWedge(isJackpot ? wedgeJackpot : index % 2 ? wedgeDark : wedgeBright);
    wedge.SetWidth(width);
    wedge.ShowPrize(reward ? std::optional(draw.prizes[index]) : std::nullopt,
                    reward && showsMultipliers ? std::optional(reward->multiplier) : std::nullopt);
    return wedge;
}

void SpinWheelView::RemoveHighlight() {
    if (highlight) highlight->GetObject().Destroy();
    highlight = nullptr;
}

void SpinWheelView::PrepareRespin() {
    RemoveHighlight();
    GetWinWedge().SetWedge(wedgeGray);
    draw.winIndex = std::exchange(draw.respinIndex, -1);
    ShowIdle();
}

void SpinWheelView::ShowIdle() {
    if (lampController) lampController->ShowIdleAnimation();
    if (pointer) pointer->EnablePhysic();
}

// --- Turning the wheel

void SpinWheelView::StartSpin() {
    if (IsTurning()) return;
    RemoveHighlight();
    phase = Phase::Turning;
    isBraking = false;
    wheelSpeed = 0;
    if (lampController) lampController->ShowSpinAnimation();
}

float SpinWheelView::GetRest() const {
    const float prize = GetStep() * static_cast<float>(draw.winIndex);
    return turnsLeft ? prize : -prize;
}

void SpinWheelView::OnUpdate() {
    if (!IsTurning()) return;
    phaseTime += Engine::Clock::GetDelta();
    const float before = angle;
    switch (phase) {
        case Phase::Turning: Accelerate(static_cast<float>(Engine::Clock::GetDelta())); break;
        case Phase::Braking: Brake(); break;
        default: Settle(); break;
    }
    if (lampController && phase != Phase::Settling && angle > before) {
        // Wrap the angle, because `before` can be negative at the start of a spin.
        const float jackpot = Wrap(before + GetStep() * static_cast<float>(draw.jackpotIndex));
        lampController->LightArc(jackpot, jackpot + angle - before);
    }
}

void SpinWheelView::Accelerate(float seconds) {
    wheelSpeed = std::min(wheelSpeed + TargetSpeed / SpeedUpDuration * seconds, TargetSpeed);
    const float step = wheelSpeed * seconds;
    const float wayToBrake = Wrap(GetRest() + GetStep() * stopSpinCurve.Evaluate(0) - brakingDistance - angle);
    if (!isBraking || wheelSpeed < TargetSpeed || step < wayToBrake) {
        TurnTo(angle + step);
        return CheckPegs();
    }
    // The wheel starts to brake in the middle of this frame, so the rest of the frame already belongs to the braking.
    phase = Phase::Braking;
    phaseTime = (step - wayToBrake) / TargetSpeed;
    brakeFrom = angle + wayToBrake;
    Brake();
}

// Slows down at a constant rate.
void SpinWheelView::Brake() {
    const float time = std::min(static_cast<float>(phaseTime), SlowDownDuration);
    TurnTo(brakeFrom + TargetSpeed * time - (TargetSpeed - speedOfArrival) / (2 * SlowDownDuration) * time * time);
    CheckPegs();
    if (time < SlowDownDuration) return;
    phase = Phase::Settling;
    phaseTime -= SlowDownDuration;
    if (pointer) pointer->DisablePhysic();
    for (std::size_t i = 0; i < std::min(stopSounds.size(), std::size(SoundTimes)); ++i) {
        Commands::RunOn(Commands::Delayed(SoundTimes[i], Commands::PlayAudio(stopSounds[i])), *this);
    }
}

void SpinWheelView::Settle() {
    const auto share = static_cast<float>(std::min(phaseTime / StopTime, 1.0));
    TurnTo(GetRest() + GetStep() * stopSpinCurve.Evaluate(share));
    if (pointer) pointer->SetAngle(stopPointerCurve.Evaluate(share) * bendOfPointer);
    if (share < 1) return;
    phase = Phase::Resting;
    if (pointer) pointer->EnablePhysic();
}

void SpinWheelView::TurnTo(float newAngle) {
    angle = newAngle;
    wheelTransform->SetLocalEuler({0, 0, turnsLeft ? Wrap(angle) : -Wrap(angle)});
}

void SpinWheelView::CheckPegs() {
    const int peg = static_cast<int>(std::floor((angle - pegLag) / GetStep() - 0.5f));
    if (std::exchange(lastPeg, peg) != peg && pointer) pointer->PointerJump(true);
}

// --- After the spin

void SpinWheelView::Celebrate() {
    highlight = &GetWinWedge().ShowHighlight(draw.IsJackpot());
    if (!lampController) return;
    draw.IsJackpot() ? lampController->ShowJackpotAnimation() : lampController->ShowRewardAnimation();
    Commands::RunOn(Commands::Sequence(Commands::PlayAudio(draw.IsJackpot() ? soundJackpot : soundPriceShow),
                                       Commands::WaitForSeconds(SoundLiftTime), Commands::PlayAudio(soundPriceLift)),
                    *this);
}

}  // namespace Corvex
