#include "game/events/wheel/SpinWheelLamps.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(SpinWheelLampsControl)

namespace {

constexpr double IdleLampInterval = 0.3, IdleNextTime = 0.2;
constexpr double SpinLampDuration = 1.68;
constexpr double RewardBlinkInterval = 0.5;
constexpr double JackpotLampInterval = 0.07, JackpotBlinkInterval = 0.6;
constexpr double almostNoTime = 0.01;

}  // namespace

void SpinWheelLampsControl::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, lampTemplate, lampCount, radius); }

// Leaves a gap at the top, so that the pointer doesn't cover a lamp.
void SpinWheelLampsControl::OnCreate() {
    for (int i = 0; i < lampCount; ++i) {
        const float angle = (static_cast<float>(i) + 0.5f) * 2 * std::numbers::pi_v<float> / static_cast<float>(lampCount);
        Engine::SceneObject& lamp = Engine::SceneObject::Instantiate(*lampTemplate, &GetTransform());
        lamp.GetTransform().SetAnchoredPosition({radius * std::sin(angle), radius * std::cos(angle)});
        lamps.push_back({.light = lamp.GetTransform().GetChild(0).GetComponent<Engine::Image>()});
    }
}

void SpinWheelLampsControl::OnEnable() { FadeAll(almostNoTime, 0); }   // some lamps may still be on from the last time

// Lets a lamp fade to a new brightness. OnUpdate() does this over the next frames.
void SpinWheelLampsControl::Fade(int index, double duration, float brightness) {
    Lamp& lamp = lamps[index];
    lamp.timePassed = 0;
    lamp.duration = duration;
    lamp.targetBrightness = brightness;
}
void SpinWheelLampsControl::FadeAll(double duration, float brightness) {
    for (int i = 0; i < std::ssize(lamps); ++i) Fade(i, duration, brightness);
}

// Called in each frame. Lets the lamps around the wheel fade to the brightness that Fade() has set for them.
void SpinWheelLampsControl::OnUpdate() {
    for (Lamp& lamp : lamps) {
        const bool hasFaded = lamp.timePassed >= lamp.duration;
        if (hasFaded) continue;
        lamp.timePassed += Engine::Clock::GetDelta();
        const auto progress = static_cast<float>(std::clamp(lamp.timePassed / lamp.duration, 0.0, 1.0));
        const float brightness = lamp.light->GetAlpha();
        const float missingBrightness = lamp.targetBrightness - brightness;   // negative if the lamp gets darker
        lamp.light->SetAlpha(brightness + progress * missingBrightness);      // reaches the target when `progress` is 1
    }
}

// --- The lamps during a spin

void SpinWheelLampsControl::ShowSpinAnimation() {
    pattern.Stop();
    FadeAll(almostNoTime, 0);   // switches all lamps off; a fade can't take 0 seconds
}

// While the wheel turns, the lamps around it show where the jackpot is. This function is called in each frame. In that frame, the
// jackpot has moved from one angle to the other, in degrees from the top. The lamps in between light up, and then fade out slowly.
void SpinWheelLampsControl::LightArc(float from, float to) {
    const int count = static_cast<int>(lamps.size());
    const float degreesPerLamp = 360.0f / static_cast<float>(count);
    const auto getLastLampBefore = [=](float angle) {
        // Lamp 0 isn't at the top of the wheel, but half a step further.
        return static_cast<int>(std::floor(angle / degreesPerLamp - 0.5f));
    };
    const int first = getLastLampBefore(from) + 1;
    const int last = std::min(getLastLampBefore(to), first + count - 1);   // each lamp at most once
    for (int i = first; i <= last; ++i) {
        const int lamp = i % count;   // after the last lamp, the circle goes on with lamp 0
        lamps[lamp].light->SetAlpha(1);
        Fade(lamp, SpinLampDuration, /*brightness=*/0);
    }
}

// --- Light patterns

void SpinWheelLampsControl::Play(CommandEnumerator newPattern) {
    pattern.Stop();
    pattern = Commands::RunOn(std::move(newPattern), *this);
}

void SpinWheelLampsControl::ShowIdleAnimation() { Play(Idle()); }
void SpinWheelLampsControl::ShowRewardAnimation() { Play(Reward()); }
void SpinWheelLampsControl::ShowJackpotAnimation() { Play(Jackpot()); }

// Shows that the player can start the wheel. Two lights run from the top of the wheel to the bottom and up again, one on each side.
// The lamps are numbered clockwise from the top.
CommandEnumerator SpinWheelLampsControl::Idle() {
    FadeAll(almostNoTime, 0);   // switches all lamps off; a fade can't take 0 seconds
    co_yield Commands::WaitForSeconds(almostNoTime);
    const int count = static_cast<int>(lamps.size()), half = count / 2;
    const int lampAtBottom = count % 2;   // 1 if there is a lamp exactly at the bottom, which belongs to both sides
    std::vector<int> wayOnTheRight;
    for (int lamp = 0; lamp < half + lampAtBottom; ++lamp) wayOnTheRight.push_back(lamp);   // down
    for (int lamp = half - 1; lamp >= 0; --lamp) wayOnTheRight.push_back(lamp);             // up
    while (true) {
        for (const int right : wayOnTheRight) {
            const int left = count - 1 - right;   // at the same height
            for (const int lamp : {right, left}) Fade(lamp, IdleLampInterval, 1);
            co_yield Commands::WaitForSeconds(IdleLampInterval);
            for (const int lamp : {right, left}) Fade(lamp, IdleLampInterval, 0);
        }
        co_yield Commands::WaitForSeconds(IdleNextTime);
    }
}

// After a spin, odd and even lamps blink in turn.
CommandEnumerator SpinWheelLampsControl::Reward() {
    FadeAll(almostNoTime, 0);   // switches all lamps off; a fade can't take 0 seconds
    co_yield Commands::WaitForSeconds(almostNoTime);
    for (int phase = 0;; phase = 1 - phase) {
        for (int i = 0; i < std::ssize(lamps); ++i) Fade(i, RewardBlinkInterval, i % 2 == phase ? 1 : 0);
        co_yield Commands::WaitForSeconds(RewardBlinkInterval);
    }
}

// After the player has won the jackpot, a light runs around the wheel once. Then all lamps blink.
CommandEnumerator SpinWheelLampsControl::Jackpot() {
    FadeAll(almostNoTime, 0);   // switches all lamps off; a fade can't take 0 seconds
    co_yield Commands::WaitForSeconds(almostNoTime);
    for (int i = 0; i < std::ssize(lamps); ++i) {
        Fade(i, JackpotLampInterval, 1);
        co_yield Commands::WaitForSeconds(JackpotLampInterval);
        Fade(i, JackpotLampInterval, 0);
    }
    for (const float brightness : {1, 0, 1}) {
        FadeAll(JackpotBlinkInterval, brightness);
        co_yield Commands::WaitForSeconds(JackpotBlinkInterval);
    }
}

}  // namespace Corvex
