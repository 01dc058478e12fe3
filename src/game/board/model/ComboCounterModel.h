#pragma once

#include <optional>

namespace Corvex::Zuzivaz {

struct ComboCounterResult {
    int multiplier = 1;
    float duration = 0;              // seconds until the combo ends
    float remainingPercentage = 0;   // how full the meter is, from 0 to 1
};

// The multiplier of the score during a level. Quick matches fill a meter. Once the meter is full, each further match raises
// the multiplier, but the player gets less time for every new match. If the time runs out, the multiplier is reset.
//
// The remaining time isn't updated in each frame. Instead, each call first subtracts the time since the previous call.
class ComboCounterModel {
public:
    static constexpr int MaxMultiplier = 10;

    explicit ComboCounterModel(bool withLuckyStreakBoost);   // with this boost, the multiplier starts at 4 instead of 1

    ComboCounterResult AddMatch();
    ComboCounterResult ActivateSpecialMode();   // sets the highest multiplier for a fixed time
    ComboCounterResult ApplyUndoOnCombo();
    void ResetCounter();

    // The remaining time doesn't decrease between Freeze() and UnFreeze().
    void Freeze();
    void UnFreeze();
    void MeasureTimeFromNow();   // call this at the end of an effect, so that its duration isn't subtracted
    void UpdateDuration(float deltaTime);
    void SubtractPassedTime();   // ends the combo if its time is up; call this before GetMultiplier()

    int GetMultiplier() const { return multiplier; }
    float GetDuration() const { return secondsLeft; }
    bool IsInSpecialMode() const { return isInSpecialMode; }
    bool IsFrozen() const { return isFrozen; }

private:
    ComboCounterResult RaiseMultiplier();
    ComboCounterResult FillMeter();

    int baseMultiplier;
    int multiplier;
    float secondsLeft = 0;   // until the meter is empty, or the combo ends
    std::optional<double> timeMeasuredFrom;
    bool isInSpecialMode = false;
    float fullSpecialDuration = 0;
    bool isFrozen = false;
    double unsubtractedSeconds = 0;   // passed before Freeze(), but not subtracted from `secondsLeft` yet
};

}  // namespace Corvex::Zuzivaz
