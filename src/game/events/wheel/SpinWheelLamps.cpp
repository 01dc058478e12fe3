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
constexpr double atOnce = 0.01;

}  // namespace

void SpinWheelLampsControl::Describe(Engine::Fields& fields) { AUTHORED(fields, lampTemplate, lampCount, radius); }

// Leaves a gap at the top, so that the pointer doesn't cover a lamp.
void SpinWheelLampsControl::OnCreate() {
    for (int i = 0; i < lampCount; ++i) {
        const float angle = (static_cast<float>(i) + 0.5f) * 2 * std::numbers::pi_v<float> / static_cast<float>(lampCount);
        Engine::SceneObject& lamp = Engine::SceneObject::Instantiate(*lampTemplate, &GetTransform());
        lamp.GetTransform().SetAnchoredPosition({radius * std::sin(angle), radius * std::cos(angle)});
        lamps.push_back({.light = lamp.GetTransform().GetChild(0).GetComponent<Engine::Image>()});
    }
}

void SpinWheelLampsControl::OnEnable() { FadeAll(atOnce, 0); }   // some lamps may still be on from the last time

void SpinWheelLampsControl::Fade(int index, double duration, float brightness) {
    Lamp& lamp = lamps[index];
    lamp.deltaTime = 0;
    lamp.duration = duration;
    lamp.brightness = brightness;
}
void SpinWheelLampsControl::FadeAll(double duration, float brightness) {
    for (int i = 0; i < std::ssize(lamps); ++i) Fade(i, duration, brightness);
}

void SpinWheelLampsControl::OnUpdate() {
    for (Lamp& lamp : lamps) {
        if (lamp.deltaTime >= lamp.duration) continue;
        lamp.deltaTime += Engine::Clock::GetDelta();
        const auto share = static_cast<float>(std::clamp(lamp.deltaTime / lamp.duration, 0.0, 1.0));
        const float alpha = lamp.light->GetAlpha();
        lamp.light->SetAlpha(alpha + share * (lamp.brightness - alpha));
    }
}

// --- The lamps during a spin

void SpinWheelLampsControl::ShowSpinAnimation() {
    pattern.Stop();
    FadeAll(atOnce, 0);
}

void SpinWheelLampsControl::LightArc(float from, float to) {
    const float step = 360.0f / static_cast<float>(lamps.size());
    const auto before = static_cast<int>(std::floor(from / step - 0.5f));
    const auto now = std::min(static_cast<int>(std::floor(to / step - 0.5f)), before + static_cast<int>(lamps.size()));
    for (int i = before + 1; i <= now; ++i) {
        const int index = i % static_cast<int>(lamps.size());
        lamps[index].light->SetAlpha(1);
        Fade(index, SpinLampDuration, 0);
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

CommandEnumerator SpinWheelLampsControl::Idle() {
    FadeAll(atOnce, 0);
    co_yield Commands::WaitForSeconds(atOnce);
    const int count = static_cast<int>(lamps.size()), half = count / 2;
    std::vector<int> steps;
    for (int i = 0; i < half + count % 2; ++i) steps.push_back(i);
    for (int i = half - 1; i >= 0; --i) steps.push_back(i);
    for (;;) {
        for (const int i : steps) {
            for (const int lamp : {i, count - 1 - i}) Fade(lamp, IdleLampInterval, 1);
            co_yield Commands::WaitForSeconds(IdleLampInterval);
            for (const int lamp : {i, count - 1 - i}) Fade(lamp, IdleLampInterval, 0);
        }
        co_yield Commands::WaitForSeconds(IdleNextTime);
    }
}

CommandEnumerator SpinWheelLampsControl::Reward() {
    FadeAll(atOnce, 0);
    co_yield Commands::WaitForSeconds(atOnce);
    for (int phase = 0;; phase = 1 - phase) {
        for (int i = 0; i < std::ssize(lamps); ++i) Fade(i, RewardBlinkInterval, i % 2 == phase ? 1 : 0);
        co_yield Commands::WaitForSeconds(RewardBlinkInterval);
    }
}

CommandEnumerator SpinWheelLampsControl::Jackpot() {
    FadeAll(atOnce, 0);
    co_yield Commands::WaitForSeconds(atOnce);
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
