#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

class UserProgress;

// An A/B test. Some players have a shorter first city, or three cities instead of it, each with a third of its levels.
// If a player is moved to the other group later, their results move to the corresponding levels at the next start. So there are two
// flags: `isInTestGroup` is the player's latest group, and `hasShortCities` stays the same until the next start.
class OnboardingPhase2ABTestSetting : public Setting<> {
public:
    explicit OnboardingPhase2ABTestSetting(UserProgress& progress);

    bool DecideIfCitiesAreShort();       // returns whether the player has short cities, after joining the test if they still can
    void UpdateEventStatus();            // if the player has finished the first city, takes their group from the configuration
    void Init();                         // call this when the state has been loaded

    bool IsOnbExperimentChangedOnSync() { return DecideIfCitiesAreShort() != isInTestGroup.GetValue(); }
    void ResetOnSync();

    void MoveResults();                  // moves the results to the cities of the player's group

private:
    void JoinTestGroupIfPossible();
    void RenumberCurrentCity(int offset);
    void SplitFirstCity();
    void JoinShortCities();
    void MoveCities(int firstCity, int offset);
    void ClearCachedCities();

    UserProgress& progress;
    Setting<bool> isInTestGroup{"onbPh2Event", false};
    Setting<bool> mustMoveResults{"onbPh2ProgressChanged", false};
    bool hasShortCities = false;
};

}  // namespace Corvex
