#include "game/state/events/ComebackSetting.h"

#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/LocalNow.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using namespace std::chrono;
using Assertions::Assert;
using Extension::DateTimeExtension;
using Extension::GetLocalNow;
using Extension::LocalTime;

namespace {

constexpr std::chrono::days streakDuration{3};   // from the midnight before a gift until the streak is lost

}  // namespace

ComebackSetting::ComebackSetting(UserProgress& progress)
    : EventSettingOf(progress, "comeback") {
    AddSyncedSettings(claimedDaysInStreak, streakAvailableUntil, lastRewardedDay);
}

LocalTime ComebackSetting::GetLastRewardedDay() const {
    return DateTimeExtension::AsSameLocal(lastRewardedDay.GetDate());
}

LocalTime ComebackSetting::GetStreakEnd() const { return DateTimeExtension::AsSameLocal(streakAvailableUntil.GetDate()); }

bool ComebackSetting::IsInStreak() const {
    const auto end = Extension::Int64Extension::ToValidDateTime(streakAvailableUntil.GetValue(), true);
    return end && !Deadline(*end, streakDuration).HasPassed();
}

// The comeback event gives the player a gift on each day on which they play. Returns true if today's gift is still waiting.
bool ComebackSetting::CanShowPopup(const Comeback* comeback) const {
    const bool hasGifts = comeback && !comeback->rewardBundleIds.empty();
    Assert::IsTrue(hasGifts, fmt::format("comeback is {}", comeback ? comeback->id : "null"));   // only writes a warning to the log
    const bool hasWonFirstLevel = GetUserProgress().GetMax() >= WorldLevelIndex{0, 1};
    if (!hasGifts || !hasWonFirstLevel) return false;
    const auto today = floor<std::chrono::days>(GetLocalNow());
    const bool isNewDay = today - GetLastRewardedDay() >= 24h;
    // If the device's clock was ahead when the player got the last gift, that day seems to lie in the future. IsInStreak() then
    // returns false, so that the player doesn't have to wait until that day.
    return isNewDay || !IsInStreak();
}

// Called when the player has claimed a gift of the comeback event. There are seven gifts, one for each day on which the player
// returns. If they stay away for two days in a row, they start again with the first gift.
void ComebackSetting::OnClaimed() {
    const auto today = floor<std::chrono::days>(GetLocalNow());
    // AsSameUtc() drops the time zone. So the player's next day also begins at midnight if they have traveled.
    lastRewardedDay.SetDate(DateTimeExtension::AsSameUtc(today));
    streakAvailableUntil.SetDate(DateTimeExtension::AsSameUtc(today + streakDuration));
    // The gift of the day is another event with seven gifts. It now starts again with the first gift.
    WelcomeWeekSetting& giftOfTheDay = GetUserProgress().GetEvent<WelcomeWeekSetting>();
    if (giftOfTheDay.GetCurrentConfig()) giftOfTheDay.RestartGifts(/*isFirstAvailableNow=*/true);
    SetClaimedDaysInStreak((GetClaimedDaysInStreak() + 1) % days);   // 0 after the seventh gift
}

ComebackSetting::AdditionalData ComebackSetting::GetPlayerProgressAdditionalData() const {
    AdditionalData data;
    data["DaysClaimed"] = GetClaimedDaysInStreak();
    return data;
}

}  // namespace Corvex
