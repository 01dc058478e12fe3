#pragma once

#include <string>

#include "game/foundation/settings/SettingTimestamp.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Seven gifts, one for each day on which the player returns. Players who miss two days in a row start with the first gift
// again. All dates are local times, stored as if they were UTC.
class ComebackSetting : public EventSettingOf<Comeback> {
public:
    static constexpr int days = 7;

    explicit ComebackSetting(UserProgress& progress);

    PROPERTY(int, ClaimedDaysInStreak, claimedDaysInStreak)   // number of gifts that the player has claimed; 0 after the last one
    Extension::LocalTime GetLastRewardedDay() const;
    Extension::LocalTime GetStreakEnd() const;

    bool IsInStreak() const;
    bool IsComebackInProgress() const { return IsInStreak() && GetClaimedDaysInStreak() != 0; }
    bool CanShowPopup(const Comeback* comeback) const;

    void OnClaimed();   // call this when the player has claimed a gift; restarts the gifts of WelcomeWeek
    AdditionalData GetPlayerProgressAdditionalData() const override;

private:
    Setting<int> claimedDaysInStreak{"combebackStreakDaysClaimed", 0};
    SettingTimestamp streakAvailableUntil{"streakAvailableUntil", 0};
    SettingTimestamp lastRewardedDay{"lastComebackRewardedAt", 0};
};

}  // namespace Corvex
