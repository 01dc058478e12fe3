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
    AddSyncedSettings(comebackStreakDaysClaimed, streakAvailableUntil, lastComebackRewardedAt);
}

LocalTime ComebackSetting::GetLastComebackRewarded() const {
    return DateTimeExtension::AsSameLocal(lastComebackRewardedAt.GetDate());
}

LocalTime ComebackSetting::GetStreakEnd() const { return DateTimeExtension::AsSameLocal(streakAvailableUntil.GetDate()); }

bool ComebackSetting::IsInStreak() const {
    const auto end = Extension::Int64Extension::ToValidDateTime(streakAvailableUntil.GetValue(), true);
    return end && !Deadline(*end, streakDuration).HasPassed();
}

// There is one gift a day, from the second level of the game on. `comeback` is the current event, or null.
bool ComebackSetting::CanShowPopup(const Comeback* comeback) const {
    const bool hasGifts = comeback && !comeback->rewardBundleIds.empty();
    Assert::IsTrue(hasGifts, fmt::format("comeback is {}", comeback ? comeback->id : "null"));
    if (!hasGifts || GetUserProgress().GetMax() < WorldLevelIndex{0, 1}) return false;
    const bool isNewDay = floor<std::chrono::days>(GetLocalNow()) - GetLastComebackRewarded() >= 24h;
    return !IsInStreak() || isNewDay;   // a streak only ends days after the last gift
}

// Counts a gift of the comeback event, which the player gets on each day on which they return. After seven gifts (`days`), they
// start again. The player loses their streak if they don't return before `streakAvailableUntil`. Each comeback also restarts
// another event, the gifts of the day (WelcomeWeek).
void ComebackSetting::OnClaimed() {
    const auto today = floor<std::chrono::days>(GetLocalNow());
    lastComebackRewardedAt.SetDate(DateTimeExtension::AsSameUtc(today));
    streakAvailableUntil.SetDate(DateTimeExtension::AsSameUtc(today + streakDuration));
    WelcomeWeekSetting& welcomeWeek = GetUserProgress().GetEvent<WelcomeWeekSetting>();
    if (welcomeWeek.GetCurrentConfig()) welcomeWeek.RestartGifts(/*isFirstAvailableNow=*/true);
    SetComebackStreakDaysClaimed((GetComebackStreakDaysClaimed() + 1) % days);
}

ComebackSetting::AdditionalData ComebackSetting::GetPlayerProgressAdditionalData() const {
    AdditionalData data;
    data["DaysClaimed"] = GetComebackStreakDaysClaimed();
    return data;
}

}  // namespace Corvex
