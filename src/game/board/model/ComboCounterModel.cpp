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
constexpr float FullMeter = 1, EmptyMeter = 0;

// Returns how many seconds the player has for the next match. The higher the multiplier, the less time they get.
float GetComboWindow(int multiplier) {
    return std::pow(0.9f, static_cast<float>(multiplier - 1)) * DurationPerMatchInComboMode;
}

}  // namespace

ComboCounterModel::ComboCounterModel(bool withLuckyStreakBoost)
    : baseMultiplier(withLuckyStreakBoost ? 4 : 1), multiplier(baseMultiplier) {}

// Counts a match for the combo, which multiplies the score. Quick matches first fill a meter, which empties again with time. Once
// it is full, the combo begins: each further match raises the multiplier, if the player finds it within a few seconds.
ComboCounterResult ComboCounterModel::AddMatch() {
    SubtractPassedTime();
    MeasureTimeFromNow();
    // The player has used a combo tile, which sets the highest multiplier for a fixed time.
    if (isInSpecialMode) return {multiplier, secondsLeft, secondsLeft / fullSpecialDuration};

    const bool hasComboBegun = multiplier > 1;
    if (hasComboBegun) {
        secondsLeft = GetComboWindow(multiplier);   // depends on the multiplier before this match
        if (multiplier < MaxMultiplier) ++multiplier;
        return {multiplier, secondsLeft, FullMeter};
    }
    secondsLeft += DurationPerMatch;
    const bool isMeterFull = secondsLeft > DurationUntilComboMode;
    if (!isMeterFull) return {multiplier, secondsLeft, secondsLeft / DurationUntilComboMode};

    secondsLeft = ComboModeDuration;
    ++multiplier;
    return {multiplier, secondsLeft, FullMeter};
}

// The effect of a combo tile: for some time, all scores are multiplied by the highest value. The configuration says for how long,
// except while tools sample a level (measure how difficult it is).
ComboCounterResult ComboCounterModel::ActivateSpecialMode() {
    const IBoardHost* host = Sampling::Sampler::IsSampling() ? nullptr : IBoardHost::Get();
    fullSpecialDuration =
        host ? host->GetConfiguration().consumablesConfiguration.boostScore.secondsActive : SpecialModeDuration;
    secondsLeft = fullSpecialDuration;
    isInSpecialMode = true;
    multiplier = MaxMultiplier;
    MeasureTimeFromNow();
    return {multiplier, secondsLeft, FullMeter};
}

// Several quick matches first fill a meter. Once it is full, a combo begins: each further match raises the multiplier of the score.
// Called when the player has undone a match. Takes back what the match has done for the combo.
ComboCounterResult ComboCounterModel::ApplyUndoOnCombo() {
    SubtractPassedTime();   // ends the combo if its time is up
    // Usually, the multiplier starts at 1. With a certain booster, it starts at 4, and never falls below that.
    const bool isRaised = multiplier > baseMultiplier;
    if (!isRaised) {   // the match has only filled the meter, or the combo has ended since
        ResetCounter();
        return {multiplier, secondsLeft, EmptyMeter};
    }
    --multiplier;
    const bool isComboRunning = multiplier > 1;
    if (isComboRunning) {
        secondsLeft = GetComboWindow(multiplier);   // the player's time for the next match
    } else {
        secondsLeft = DurationUntilComboMode;   // the undone match had started the combo, so the next one can start it again
    }
    return {multiplier, secondsLeft, FullMeter};
}

void ComboCounterModel::ResetCounter() {
    timeMeasuredFrom.reset();
    isInSpecialMode = false;
    secondsLeft = 0;
    multiplier = baseMultiplier;
}

void ComboCounterModel::Freeze() {
    isFrozen = true;
    unsubtractedSeconds = timeMeasuredFrom ? Engine::Clock::GetTime() - *timeMeasuredFrom : 0;
}

void ComboCounterModel::UnFreeze() {
    isFrozen = false;
    if (timeMeasuredFrom) timeMeasuredFrom = Engine::Clock::GetTime() - unsubtractedSeconds;
}

void ComboCounterModel::MeasureTimeFromNow() { timeMeasuredFrom = Engine::Clock::GetTime(); }

void ComboCounterModel::UpdateDuration(float deltaTime) {
    // The special mode has to end even if its configured duration is 0.
    if (secondsLeft <= 0 && !isInSpecialMode) return;
    secondsLeft -= deltaTime;
    if (secondsLeft <= 0) ResetCounter();
}

// Subtracts the time that has passed since the last call from `secondsLeft`. If nothing is left, the combo ends. No time passes for
// the combo between Freeze() and UnFreeze().
void ComboCounterModel::SubtractPassedTime() {
    if (!timeMeasuredFrom) return;   // no match has been made since the last combo
    const double passedSeconds = isFrozen ? unsubtractedSeconds : Engine::Clock::GetTime() - *timeMeasuredFrom;
    unsubtractedSeconds = 0;   // the next call during the same freeze subtracts nothing
    UpdateDuration(static_cast<float>(passedSeconds));
    const bool hasComboEnded = !timeMeasuredFrom;   // UpdateDuration() resets it when no time is left
    if (!hasComboEnded) MeasureTimeFromNow();
}

}  // namespace Corvex::Zuzivaz
