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

// Returns true if the player can get a gift of the comeback event now. There is one gift a day, for players who have won the first
// level of the game.
bool ComebackSetting::CanShowPopup(const Comeback* comeback) const {
    const bool hasGifts = comeback && !comeback->rewardBundleIds.empty();
    // The assertion fails if there is no event, or if it has no gifts.
    Assert::IsTrue(hasGifts, fmt::format("comeback is {}", comeback ? comeback->id : "null"));
    if (!hasGifts || GetUserProgress().GetMax() < WorldLevelIndex{0, 1}) return false;
    const auto today = floor<std::chrono::days>(GetLocalNow());
    const bool isNewDay = today - GetLastRewardedDay() >= 24h;
    return !IsInStreak() || isNewDay;   // if the player has no streak, their last gift was days ago
}

// Called when the player has claimed a gift of the comeback event. They get one on each day on which they return. After seven
// gifts, or if they stay away for too long, they start again with the first one.
void ComebackSetting::OnClaimed() {
    const auto today = floor<std::chrono::days>(GetLocalNow());
    // AsSameUtc() saves the local date without its time zone, so that it stays the same when the player travels.
    lastRewardedDay.SetDate(DateTimeExtension::AsSameUtc(today));
    streakAvailableUntil.SetDate(DateTimeExtension::AsSameUtc(today + streakDuration));
    // Another event has gifts, too. Players who have come back also start there with the first gift.
    WelcomeWeekSetting& dailyGifts = GetUserProgress().GetEvent<WelcomeWeekSetting>();
    if (dailyGifts.GetCurrentConfig()) dailyGifts.RestartGifts(/*isFirstAvailableNow=*/true);
    SetClaimedDaysInStreak((GetClaimedDaysInStreak() + 1) % days);   // `days` is 7
}

ComebackSetting::AdditionalData ComebackSetting::GetPlayerProgressAdditionalData() const {
    AdditionalData data;
    data["DaysClaimed"] = GetClaimedDaysInStreak();
    return data;
}

}  // namespace Corvex
