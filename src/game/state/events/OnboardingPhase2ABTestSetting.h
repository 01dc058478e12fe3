#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

class UserProgress;

// An A/B test. Some players have a shorter first city, or three cities instead of it, each with a third of its levels.
// If a player is moved to the other group later, their results move to the corresponding levels at the next start.
class OnboardingPhase2ABTestSetting : public Setting<> {
public:
    explicit OnboardingPhase2ABTestSetting(UserProgress& progress);

    bool GetCurrentOnbPh2Event();        // true if the player has short cities; players can only join this group in the first city
    void UpdateEventStatus();            // if the player has finished the first city, takes their group from the configuration
    void Init();                         // call this when the state has been loaded

    bool IsOnbExperimentChangedOnSync() { return GetCurrentOnbPh2Event() != onbPh2Event.GetValue(); }
    void ResetOnSync();

    void MergeProgress();                // moves the results to the current cities

private:
    void SplitFirstCity();
    void JoinFirstCities();
    void MoveCities(int from, int by);   // moves the results of city `from` and all later cities by `by` places
    void ForgetCities();                 // clears the cached list of cities

    UserProgress& progress;
    Setting<bool> onbPh2Event{"onbPh2Event", false};
    Setting<bool> onbPh2ProgressChanged{"onbPh2ProgressChanged", false};   // true until the results have been moved
    bool currentOnbPh2Event = false;
};

}  // namespace Corvex
