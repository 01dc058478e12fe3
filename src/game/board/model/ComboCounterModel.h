#pragma once

#include <optional>

namespace Corvex::Zuzivaz {

struct ComboCounterResult {
    int multiplier = 1;
    float duration = 0;              // seconds until the combo ends
    float remainingPercentage = 0;   // how full the meter is, 0 to 1
};

// The score's multiplier in one level. Quick matches fill a meter; once it is full, every further match within an ever
// shorter time raises the multiplier. A pause that lets the time run out ends it all.
//
// The counter does not tick: it notes when it was last asked, and takes off the time since then when it is next asked.
class ComboCounterModel {
public:
    static constexpr int MaxMultiplier = 10;

    explicit ComboCounterModel(bool withLuckyStreakBoost);   // which starts at 4

    ComboCounterResult AddMatch();
    ComboCounterResult ActivateSpecialMode();   // the highest multiplier for a fixed time
    ComboCounterResult ApplyUndoOnCombo();
    void ResetCounter();

    // Time spent frozen does not count, nor does what effects take to play.
    void Freeze();
    void UnFreeze();
    void UpdateLastMatchAt();
    void UpdateDuration(float deltaTime);
    void Drain();   // whoever reads the multiplier without a match does this before

    int GetMultiplier() const { return multiplier; }
    float GetDuration() const { return duration; }
    bool IsInSpecialMode() const { return isInSpecialMode; }
    bool IsFrozen() const { return isFrozen; }

private:
    int baseMultiplier;
    int multiplier;
    float duration = 0;
    std::optional<double> lastMatchAt;
    bool isInSpecialMode = false;
    float fullSpecialDuration = 0;
    bool isFrozen = false;
    double freezeDifference = 0;
};

}  // namespace Corvex::Zuzivaz
