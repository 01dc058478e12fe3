#include "game/state/events/WelcomeWeekSetting.h"

#include <algorithm>
#include <ranges>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/foundation/extensions/LocalNow.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using namespace std::chrono_literals;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;
using Assertions::Assert;
using Extension::DateTimeExtension;
using Extension::JsonExtension;
using Extension::LocalTime;

namespace {

const std::string prefix = "eventProgression.welcomeWeek.";   // for analytics

std::string ToText(const Bundle& bundle) { return JsonExtension::ToText(Engine::ToJson(bundle.goods)); }

}  // namespace

WelcomeWeekSetting::WelcomeWeekSetting(UserProgress& progress)
    : EventSettingOf(progress, "welcomeweek") {
    AddSyncedSettings(areSettingsTransitioned, claimedDays, finalRewardUnlocked, lastTimeClaimed, claimedAmount);
}

void WelcomeWeekSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    EventSetting::Activate(event, placement, reason);
    RestartGifts();
}

// If the event is about to end, players who have started a week can still finish it.
bool WelcomeWeekSetting::CanDisableConfigurable(const CorvexConfigurable& event) const {
    return (GetOwn(event).isEnding && !IsWelcomeWeekInProgress()) || EventSetting::CanDisableConfigurable(event);
}

WelcomeWeekSetting::AdditionalData WelcomeWeekSetting::GetPlayerProgressAdditionalData() const {
    AdditionalData data;
    data["DaysClaimed"] = GetCurrentClaimIndex();
    return data;
}

// --- Days

bool WelcomeWeekSetting::IsClaimed(int day) const {
    const std::string key = std::to_string(day);
    return std::ranges::any_of(claimedDays, [&](const auto& each) { return each.first == key && each.second.GetValue(); });
}

bool WelcomeWeekSetting::IsWelcomeWeekInProgress() const {
    return std::ranges::any_of(claimedDays, [](const auto& day) { return day.second.GetValue(); });
}

// The player can get one gift a day, and the next one is available from 5 am on. Returns when the current day began. If the player
// has claimed a gift since then, they have to wait for the next day. Each day already begins at 4 am. Otherwise, players who claim
// a gift at 4:30 am would get another one half an hour later.
LocalTime WelcomeWeekSetting::GetStartOfGiftDay() {
    const LocalTime now = Extension::GetLocalNow();
    const auto midnight = std::chrono::floor<std::chrono::days>(now);
    const auto startOfToday = midnight + std::chrono::hours(StartOfDayOffset);   // 4 am
    const auto startOfYesterday = startOfToday - std::chrono::days(1);
    const bool isNextGiftAvailable = now >= startOfToday + 1h;
    return isNextGiftAvailable ? startOfToday : startOfYesterday;
}

bool WelcomeWeekSetting::IsNewDay() const {
    return lastTimeClaimed.GetValue() < DateTimeExtension::ToUnixMS(GetStartOfGiftDay());
}

// Called when the player is on the map. They can get a gift each day, and after seven gifts, they start again with the first one.
// Returns true if there is a gift for the player now.
bool WelcomeWeekSetting::PrepareTodaysGift() {
    const WelcomeWeek* week = GetCurrentConfig();
    Assert::IsNotNull(week, "The gift of the day is missing from the calendar");
    if (!week || week->rewardBundleIds.size() != days) return false;
    // With the seventh gift, the player also gets a final gift. If it is still waiting, the game was closed before they got it.
    if (FinalRewardUnlocked()) return true;
    const bool hasClaimedAllGifts = GetCurrentClaimIndex() >= days;
    if (hasClaimedAllGifts) RestartGifts();
    const bool hasWonFirstLevel = GetUserProgress().GetMax() >= WorldLevelIndex{0, 1};
    if (!IsNewDay() || !hasWonFirstLevel) return false;
    // Today's gift also adds something to the final gift. The configuration must contain both.
    return GetTodaysBundle(&WelcomeWeek::rewardBundleIds) && GetTodaysBundle(&WelcomeWeek::finalContributionBundleIds);
}

// --- Gifts

// The event has several lists with a bundle for each day. `ids` is one of these lists, such as &WelcomeWeek::rewardBundleIds.
std::optional<Bundle> WelcomeWeekSetting::GetTodaysBundle(BundleIds ids) const {
    const WelcomeWeek* week = GetCurrentConfig();
    const int day = GetCurrentClaimIndex();
    if (!week || day < 0 || day >= std::ssize(week->*ids)) return {};
    return GetConfiguration().GetBundleById((week->*ids)[day]);
}

WelcomeWeekSetting::Offer WelcomeWeekSetting::GetOffer() const {
    const auto find = [this](BundleIds ids) { return GetTodaysBundle(ids).value_or(Bundle()); };
    return {find(&WelcomeWeek::rewardBundleIds), find(&WelcomeWeek::finalContributionBundleIds),
            find(&WelcomeWeek::rewardAdditionalBundleIds)};
}

// Grants today's gift, and on the seventh day also the final gift. Players who have watched a video get an additional gift.
WelcomeWeekSetting::Gifts WelcomeWeekSetting::TakeGifts(bool hasWatchedVideo) {
    const Offer offer = GetOffer();
    if (!IsNewDay() || offer.gift.IsEmpty()) return {};
    Gifts gifts = {.today = offer.gift, .finalReward = {}};
    if (hasWatchedVideo) gifts.today.AddGoods(offer.additional);
    SaveClaim(hasWatchedVideo);
    const auto reason = hasWatchedVideo ? ItemReceivedReason::DailyComebackDouble : ItemReceivedReason::DailyComeback;
    GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::Bonus, reason, ItemReceivedReasonGroup::DailyComeback},
                                                    &gifts.today);
    if (FinalRewardUnlocked()) gifts.finalReward = TakeFinalReward();
    return gifts;
}

// Saves that the player has claimed today's gift. After seven days, they get the final gift.
void WelcomeWeekSetting::SaveClaim(bool hasWatchedVideo) {
    const int day = GetCurrentClaimIndex();
    claimedDays[day].SetValue(true);
    AdditionalData data;
    data[prefix + "currentClaimIndex"] = day;
    data[prefix + "claimList"] = JsonExtension::ToText(claimedDays.GetJsonDataLocally());
    data[prefix + "rewardBundle"] = GetCurrentConfig()->rewardBundleIds[day];
    ReportProgress(*GetCurrentConfig(), /*placement=*/{}, hasWatchedVideo ? "WelcomeWeekClaimDouble" : "WelcomeWeekClaim", data);
    claimedAmount.SetValue(day + 1);
    lastTimeClaimed.SetValue(DateTimeExtension::ToUnixMS(Extension::GetLocalNow()));
    finalRewardUnlocked.SetValue(claimedAmount.GetValue() >= days);
}

// Grants the final gift, which the player gets after seven daily gifts. Then the daily gifts start again.
Bundle WelcomeWeekSetting::TakeFinalReward() {
    const WelcomeWeek* week = GetCurrentConfig();
    if (!week || !FinalRewardUnlocked()) return {};
    Bundle finalGift = GetFinalDayRewards();
    AdditionalData data;
    data[prefix + "finalRewardGoods"] = ToText(finalGift);
    ReportProgress(*week, /*placement=*/{}, "WelcomeWeekClaimFinalReward", data);
    RestartGifts();
    GetPlayer().GetConsumables().GrantUnseen(   // the counters on the screen don't show the goods until the gift's box opens
        {ItemAction::Bonus, ItemReceivedReason::DailyComeBackFinal, ItemReceivedReasonGroup::DailyComeback}, finalGift);
    return finalGift;
}

// The player gets seven gifts, one each day. This function lets them start again with the first one. If they have already claimed a
// gift today, the first gift is available tomorrow, or at once if `isFirstAvailableNow` is set.
void WelcomeWeekSetting::RestartGifts(bool isFirstAvailableNow) {
    ForgetClaimedGifts();   // also removes the entries of all days from `claimedDays`
    const WelcomeWeek* week = GetCurrentConfig();
    Assert::IsNotNull(week, "The gift of the day is missing from the calendar");
    if (!week) return;
    const int giftCount = static_cast<int>(week->rewardBundleIds.size());
    Assert::IsTrue(giftCount == days, fmt::format("Invalid config for comeback's rewardBundleIds(length = {})!", giftCount));
    if (giftCount != days) return;

    for (int day = 0; day < days; ++day) claimedDays[day].SetValue(false);   // analytics expects an entry for each day
    AdditionalData analytics;
    analytics[prefix + "finalRewardGoods"] = ToText(GetFinalDayRewards());
    ReportProgress(*week, /*placement=*/{}, "WelcomeWeekReset", analytics);
    if (isFirstAvailableNow) lastTimeClaimed.Reset();   // then no gift was claimed today
}

void WelcomeWeekSetting::ForgetClaimedGifts() {
    claimedDays.Reset();
    finalGiftPreview = {};
    claimedAmount.Reset();
    finalRewardUnlocked.SetValue(false);
}

// --- Final gift

Bundle WelcomeWeekSetting::GetFinalDayRewards() const { return GetContributions(days); }

// Each daily gift adds something to the final gift. Returns what the first `dayCount` days add, according to the configuration.
Bundle WelcomeWeekSetting::GetContributions(int dayCount) const {
    Bundle sum;
    const WelcomeWeek* week = GetCurrentConfig();
    if (!week) return sum;
    for (const std::string& id : week->finalContributionBundleIds | std::views::take(dayCount)) {
        sum.AddGoods(GetConfiguration().GetBundleById(id).value_or(Bundle()));
    }
    return sum;
}

// Called when the popup with today's gift opens. This gift also adds something (`contribution`) to a final gift, which the player
// gets after seven days. The popup shows the final gift as it will be when the player has claimed today's gift.
void WelcomeWeekSetting::PreviewFinalGift(const Bundle& contribution) {
    const WelcomeWeek* week = GetCurrentConfig();
    if (!week) return;
    finalGiftPreview = GetContributions(/*dayCount=*/GetCurrentClaimIndex());
    finalGiftPreview.AddGoods(contribution);
    AdditionalData analytics;
    analytics[prefix + "contributionBundle"] = contribution.id;
    analytics[prefix + "finalContributionGoods"] = ToText(finalGiftPreview);
    ReportProgress(*week, /*placement=*/{}, "WelcomeWeekAddContribution", analytics);
}

}  // namespace Corvex
