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
constexpr float FullMeter = 1;

// Returns how many seconds the player has for the next match. The higher the multiplier, the less time they get.
float GetComboWindow(int multiplier) {
    return std::pow(0.9f, static_cast<float>(multiplier - 1)) * DurationPerMatchInComboMode;
}

}  // namespace

ComboCounterModel::ComboCounterModel(bool withLuckyStreakBoost)
    : baseMultiplier(withLuckyStreakBoost ? 4 : 1), multiplier(baseMultiplier) {}

// Counts a match. The first matches only fill the meter: each adds some seconds to `duration`, which run out again. As soon as it
// is full, the combo begins. Then each match raises the multiplier, and `duration` is the time that is left for the next one.
ComboCounterResult ComboCounterModel::AddMatch() {
    SubtractPassedTime();
    UpdateLastMatchAt();
    // The player has used a combo tile, which sets the highest multiplier for a fixed time.
    if (isInSpecialMode) return {multiplier, duration, duration / fullSpecialDuration};

    const bool hasComboBegun = multiplier > 1;
    if (hasComboBegun) {
        duration = GetComboWindow(multiplier);
        if (multiplier < MaxMultiplier) ++multiplier;
        return {multiplier, duration, FullMeter};
    }
    duration += DurationPerMatch;
    const bool isMeterFull = duration > DurationUntilComboMode;
    if (!isMeterFull) return {multiplier, duration, duration / DurationUntilComboMode};

    duration = ComboModeDuration;
    ++multiplier;
    return {multiplier, duration, FullMeter};
}

// The effect of a combo tile: for some time, all scores are multiplied by the highest value. The configuration says for how long,
// except while tools sample a level (measure how difficult it is).
ComboCounterResult ComboCounterModel::ActivateSpecialMode() {
    const IBoardHost* host = Sampling::Sampler::IsSampling() ? nullptr : IBoardHost::Get();
    fullSpecialDuration =
        host ? host->GetConfiguration().consumablesConfiguration.boostScore.secondsActive : SpecialModeDuration;
    duration = fullSpecialDuration;
    isInSpecialMode = true;
    multiplier = MaxMultiplier;
    UpdateLastMatchAt();
    return {multiplier, duration, FullMeter};
}

// Takes back one step of the multiplier, because the player has undone a match. The multiplier starts at `baseMultiplier`,
// which is 1, or more with a booster.
ComboCounterResult ComboCounterModel::ApplyUndoOnCombo() {
    SubtractPassedTime();   // if the time is up, this already sets the multiplier back to its start
    if (multiplier <= baseMultiplier) {
        ResetCounter();
        return {multiplier, duration, 0};
    }
    --multiplier;
    // At 1, the combo hasn't begun, but the meter stays full. So it begins again with the next match.
    duration = multiplier == 1 ? DurationUntilComboMode : GetComboWindow(multiplier);
    return {multiplier, duration, FullMeter};
}

void ComboCounterModel::ResetCounter() {
    lastMatchAt.reset();
    isInSpecialMode = false;
    duration = 0;
    multiplier = baseMultiplier;
}

void ComboCounterModel::Freeze() {
    isFrozen = true;
    secondsBeforeFreeze = lastMatchAt ? Engine::Clock::GetTime() - *lastMatchAt : 0;
}

void ComboCounterModel::UnFreeze() {
    isFrozen = false;
    if (lastMatchAt) lastMatchAt = Engine::Clock::GetTime() - secondsBeforeFreeze;
}

void ComboCounterModel::UpdateLastMatchAt() { lastMatchAt = Engine::Clock::GetTime(); }

void ComboCounterModel::UpdateDuration(float deltaTime) {
    // The special mode has to end even if its configured duration is 0.
    if (duration <= 0 && !isInSpecialMode) return;
    duration -= deltaTime;
    if (duration <= 0) ResetCounter();
}

// Subtracts the time that has passed since the last call from `duration`. If nothing is left, the combo ends. While the counter is
// frozen, the first call subtracts the time until Freeze(), and further calls subtract nothing.
void ComboCounterModel::SubtractPassedTime() {
    if (!lastMatchAt) return;
    const double passedSeconds = isFrozen ? secondsBeforeFreeze : Engine::Clock::GetTime() - *lastMatchAt;
    UpdateDuration(static_cast<float>(passedSeconds));
    secondsBeforeFreeze = 0;
    if (lastMatchAt) UpdateLastMatchAt();   // empty if the combo has ended
}

}  // namespace Corvex::Zuzivaz
