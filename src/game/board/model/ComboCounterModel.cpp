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

// Called for each match. Quick matches first fill a meter. Once it is full, a combo begins, which multiplies the player's score.
// Each further match raises the multiplier. Without one, the combo ends after a few seconds.
ComboCounterResult ComboCounterModel::AddMatch() {
    SubtractPassedTime();   // ends the combo if the player was too slow
    MeasureTimeFromNow();
    if (isInSpecialMode) {   // a combo tile has set the highest multiplier for a fixed time, and matches don't change that
        return {multiplier, secondsLeft, secondsLeft / fullSpecialDuration};
    }
    const bool isComboRunning = multiplier > 1;   // with a certain booster, it runs from the start of the level
    return isComboRunning ? RaiseMultiplier() : FillMeter();
}

// Called for each match during a combo, which multiplies the player's score.
ComboCounterResult ComboCounterModel::RaiseMultiplier() {
    secondsLeft = GetComboWindow(multiplier);   // the player's time for the next match depends on the multiplier before this match
    if (multiplier < MaxMultiplier) ++multiplier;
    return {multiplier, secondsLeft, FullMeter};
}

// Called for each match before a combo. Fills a part of the meter, and begins the combo if the meter is full. `secondsLeft` is the
// time until the meter is empty again.
ComboCounterResult ComboCounterModel::FillMeter() {
    secondsLeft += DurationPerMatch;
    const bool isMeterFull = secondsLeft > DurationUntilComboMode;
    if (!isMeterFull) return {multiplier, secondsLeft, secondsLeft / DurationUntilComboMode};

    secondsLeft = ComboModeDuration;   // from now on, the player's time for the next match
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
        ResetCounter();   // empties the whole meter, even if earlier matches have filled a part of it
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
    if (isFrozen) return;   // several things can stop the time, one after another
    isFrozen = true;
    unsubtractedSeconds = timeMeasuredFrom ? Engine::Clock::GetTime() - *timeMeasuredFrom : 0;
}

void ComboCounterModel::UnFreeze() {
    isFrozen = false;
    if (timeMeasuredFrom) timeMeasuredFrom = Engine::Clock::GetTime() - unsubtractedSeconds;
}

void ComboCounterModel::MeasureTimeFromNow() {
    timeMeasuredFrom = Engine::Clock::GetTime();
    unsubtractedSeconds = 0;   // what passed before Freeze() must not be subtracted later
}

void ComboCounterModel::UpdateDuration(float deltaTime) {
    // The special mode has to end even if its configured duration is 0.
    if (secondsLeft <= 0 && !isInSpecialMode) return;
    secondsLeft -= deltaTime;
    if (secondsLeft <= 0) ResetCounter();
}

// A combo ends if the player takes too long for the next match. This isn't checked in each frame, but only when the game needs to
// know the combo. So this function subtracts the time that has passed since its last call from the time that the player has left.
void ComboCounterModel::SubtractPassedTime() {
    if (!timeMeasuredFrom) return;   // no match has been made since the last combo
    // While the level is frozen, for example during a popup, no time passes. Freeze() has stored how much passed before.
    const double passedSeconds = isFrozen ? unsubtractedSeconds : Engine::Clock::GetTime() - *timeMeasuredFrom;
    MeasureTimeFromNow();
    UpdateDuration(static_cast<float>(passedSeconds));   // ends the combo if no time is left
}

}  // namespace Corvex::Zuzivaz
