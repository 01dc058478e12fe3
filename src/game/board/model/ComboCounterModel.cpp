#include "game/board/model/ComboCounterModel.h"

#include <cmath>

#include "engine/core/Clock.h"
#include "game/board/model/IBoardHost.h"
#include "game/board/sampling/Sampler.h"
#include "game/config/GameConfigurationWrapper.h"

namespace Corvex::Zuzivaz {
namespace {

constexpr float DurationPerMatch = 12;
constexpr float DurationUntilComboMode = 32;
constexpr float ComboModeDuration = 5;
constexpr float DurationPerMatchInComboMode = 5;
constexpr float SpecialModeDuration = 30;   // used if there is no configuration

float GetComboWindow(int multiplier) {
    return std::pow(0.9f, static_cast<float>(multiplier - 1)) * DurationPerMatchInComboMode;
}

}  // namespace

ComboCounterModel::ComboCounterModel(bool withLuckyStreakBoost)
    : baseMultiplier(withLuckyStreakBoost ? 4 : 1), multiplier(baseMultiplier) {}

ComboCounterResult ComboCounterModel::AddMatch() {
    Drain();
    UpdateLastMatchAt();
    if (isInSpecialMode) return {multiplier, duration, duration / fullSpecialDuration};

    if (multiplier > 1) {
        duration = GetComboWindow(multiplier);
        if (multiplier < MaxMultiplier) ++multiplier;
        return {multiplier, duration, 1};
    }
    duration += DurationPerMatch;
    if (duration <= DurationUntilComboMode) return {multiplier, duration, duration / DurationUntilComboMode};

    duration = ComboModeDuration;
    ++multiplier;
    return {multiplier, duration, 1};
}

ComboCounterResult ComboCounterModel::ActivateSpecialMode() {
    const IBoardHost* host = Sampling::Sampler::IsSampling() ? nullptr : IBoardHost::Get();
    duration = fullSpecialDuration =
        host ? host->GetConfiguration().consumablesConfiguration.boostScore.secondsActive : SpecialModeDuration;
    isInSpecialMode = true;
    multiplier = MaxMultiplier;
    UpdateLastMatchAt();
    return {multiplier, duration, 1};
}

ComboCounterResult ComboCounterModel::ApplyUndoOnCombo() {
    Drain();
    --multiplier;
    if (multiplier < baseMultiplier) {
        ResetCounter();
        return {multiplier, duration, 0};
    }
    duration = multiplier == 1 ? DurationUntilComboMode : GetComboWindow(multiplier);
    return {multiplier, duration, 1};
}

void ComboCounterModel::ResetCounter() {
    lastMatchAt.reset();
    isInSpecialMode = false;
    duration = 0;
    multiplier = baseMultiplier;
}

void ComboCounterModel::Freeze() {
    isFrozen = true;
    freezeDifference = lastMatchAt ? Engine::Clock::GetTime() - *lastMatchAt : 0;
}

void ComboCounterModel::UnFreeze() {
    isFrozen = false;
    if (lastMatchAt) lastMatchAt = Engine::Clock::GetTime() - freezeDifference;
}

void ComboCounterModel::UpdateLastMatchAt() { lastMatchAt = Engine::Clock::GetTime(); }

void ComboCounterModel::UpdateDuration(float deltaTime) {
    // The special mode has to end even if its configured duration is 0.
    if (duration <= 0 && !isInSpecialMode) return;
    duration -= deltaTime;
    if (duration <= 0) ResetCounter();
}

void ComboCounterModel::Drain() {
    if (!lastMatchAt) return;
    UpdateDuration(static_cast<float>(isFrozen ? freezeDifference : Engine::Clock::GetTime() - *lastMatchAt));
    freezeDifference = 0;
    if (lastMatchAt) UpdateLastMatchAt();
}

}  // namespace Corvex::Zuzivaz
