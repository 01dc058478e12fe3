#pragma once

#include <string>

#include "game/foundation/settings/SettingTimestamp.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// A ladder of seven gifts, one for each day by the calendar. Who stays away for more than two days begins at its foot again.
// All its times are dates by the device's clock, as if that showed UTC.
class ComebackSetting : public EventSettingOf<Comeback> {
public:
    static constexpr int days = 7;

    explicit ComebackSetting(UserProgress& progress);

    PROPERTY(int, CombebackStreakDaysClaimed, combebackStreakDaysClaimed)
    Extension::LocalTime GetLastComebackRewarded() const;
    Extension::LocalTime GetStreakEnd() const;

    bool IsInStreak() const;
    bool IsComebackInProgress() const { return IsInStreak() && GetCombebackStreakDaysClaimed() != 0; }
    bool CanShowPopup(const Comeback* comeback) const;

    void OnClaimed();   // the day; the week of gifts, if there is one, begins anew
    AdditionalData GetPlayerProgressAdditionalData() const override;

private:
    Setting<int> combebackStreakDaysClaimed{"combebackStreakDaysClaimed", 0};
    SettingTimestamp streakAvailableUntil{"streakAvailableUntil", 0};
    SettingTimestamp lastComebackRewardedAt{"lastComebackRewardedAt", 0};
};

}  // namespace Corvex
