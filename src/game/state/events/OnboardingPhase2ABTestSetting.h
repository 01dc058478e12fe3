#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

class UserProgress;

// Some players have a shorter first city, or three of them in its place, each with a third of its levels. Who changes sides later
// keeps all that he has reached: it moves to where those levels are now, at the next start.
class OnboardingPhase2ABTestSetting : public Setting<> {
public:
    explicit OnboardingPhase2ABTestSetting(UserProgress& progress);

    bool GetCurrentOnbPh2Event();        // whether he has short cities; it is decided in the first city
    void UpdateEventStatus();            // as the experiment says for those beyond it
    void Init();                         // once the state is loaded

    bool IsOnbExperimentChangedOnSync() { return GetCurrentOnbPh2Event() != onbPh2Event.GetValue(); }
    void ResetOnSync();

    void MergeProgress();                // into the cities that he has now

private:
    void SplitFirstCity();
    void JoinFirstCities();
    void MoveCities(int from, int by);   // that one and all behind it
    void ForgetCities();                 // which ones there are

    UserProgress& progress;
    Setting<bool> onbPh2Event{"onbPh2Event", false};
    Setting<bool> onbPh2ProgressChanged{"onbPh2ProgressChanged", false};   // the progress doesn't fit the cities yet
    bool currentOnbPh2Event = false;
};

}  // namespace Corvex
