#include "game/events/week/PopupComeBack.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/LocalNow.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/ComebackSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Engine::Handle;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(ComebackDay)
REGISTER_COMPONENT(PopupComeBack)

namespace {

constexpr int lastDay = ComebackSetting::days - 1;

AnalyticsDataDispatcher& GetAnalytics() { return *DataFramework::Get<AnalyticsDataDispatcher>(); }

}  // namespace

void ComebackDay::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, selection, dayText, check, coin, amountText); }

// Players who come back get a gift on each of seven days, usually gold. Shows one of these days in a list: whether its gift is
// already claimed, or how much gold the player will get. `day` is 0 for the first day.
void ComebackDay::Init(int day, CombackCoinState state, int amount) {
    const bool isPast = state == CombackCoinState::Past;
    const bool isToday = state == CombackCoinState::Today;
    dayText->SetText(isToday ? Translate("pu_comeback_today") : Translate("pu_comeback_day", day + 1));
    selection->SetActive(isToday);
    // These three are null for the last day, because its gift is a box instead of gold.
    if (check) check->SetActive(isPast);
    if (coin) coin->SetActive(!isPast);
    const bool showsAmount = !isPast && !isToday;   // today's amount is shown on the button that claims the gift
    if (amountText) amountText->SetText(showsAmount ? fmt::format("x{}", amount) : "");
}

void PopupComeBack::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, days, claimButton, doubleButton, claimGiftButton, description, goldText, doubledGoldText, adLoader);
}

// On most days, the gift is gold. The player can claim it, or watch a video that doubles it. On the last day, the gift is a box,
// which has its own button (`claimGiftButton`).
void PopupComeBack::OnCreate() {
    PopupBase::OnCreate();
    Assertions::Assert::AreEqual(ComebackSetting::days, static_cast<int>(days.size()));
    claimButton->clicked.Add(this, &PopupComeBack::OnClaim);
    claimGiftButton->clicked.Add(this, &PopupComeBack::OnClaim);
    doubleButton->clicked.Add(this, &PopupComeBack::OnDouble);
    adLoader->available.Add(this, &PopupComeBack::ShowDoubleButton);
}

ComebackSetting& PopupComeBack::GetSetting() { return GetPlayer().GetProgress().GetEvent<ComebackSetting>(); }

std::optional<Bundle> PopupComeBack::GetReward(int day) {
    const Comeback* ladder = GetSetting().GetCurrentConfig();
    if (!ladder || day >= std::ssize(ladder->rewardBundleIds)) return {};
    return GetConfiguration().GetBundleById(ladder->rewardBundleIds[day]);
}

// Players who come back get a gift on each of seven days: gold on the first six, and a gift box on the last one. Shows all seven
// days, and the buttons that claim today's gift.
void PopupComeBack::UpdatePopup(const PopupData&) {
    ComebackSetting& setting = GetSetting();
    // Players who have missed two days in a row start again with the first gift.
    if (!setting.IsInStreak()) setting.SetClaimedDaysInStreak(0);
    const int today = setting.GetClaimedDaysInStreak();   // 0 on the first day
    ShowDays(today);
    todaysGift = GetReward(today);
    isClaiming = false;

    const int daysUntilGiftBox = lastDay - today;
    const bool isGoldDay = daysUntilGiftBox > 0;
    description->SetText(isGoldDay ? Translate("pu_comeback_description", daysUntilGiftBox) : Translate("pu_comeback_gift"));
    claimButton->GetObject().SetActive(isGoldDay);
    claimGiftButton->GetObject().SetActive(daysUntilGiftBox == 0);
    doubleButton->GetObject().SetActive(false);   // appears when a video is available that doubles the gold
    const int gold = todaysGift.value_or(Bundle())[GoodType::Gold];
    goldText->SetText(std::to_string(gold));
    doubledGoldText->SetText(std::to_string(2 * gold));

    analyticsRecord = DescribeForAnalytics();
    GetAnalytics().FireComebackShown(analyticsRecord);
}

// Shows the list of seven days on which the player gets a gift. The first day is 0.
void PopupComeBack::ShowDays(int today) {
    using enum CombackCoinState;
    for (int day = 0; day < std::ssize(days); ++day) {
        const auto state = day < today ? Past : day == today ? Today : Future;
        const int gold = GetReward(day).value_or(Bundle())[GoodType::Gold];
        days[day]->Init(day, state, gold);
    }
}

// Players who come back get a gift on each of seven days: gold on the first six, and a gift box on the last one. Describes to
// analytics how far the player is.
AnalyticsComebackData PopupComeBack::DescribeForAnalytics() {
    const ComebackSetting& setting = GetSetting();
    const int daysClaimed = setting.GetClaimedDaysInStreak();
    const int nextDay = daysClaimed;   // the day of the next gift; the first day is 0
    const bool isGiftBoxNext = setting.IsInStreak() && nextDay == lastDay;
    const auto now = Extension::GetLocalNow();
    const std::chrono::duration<float, std::chrono::days::period> daysSinceLastGift = now - setting.GetLastRewardedDay();
    // If the player doesn't come back in this time, they start again with the first gift.
    const std::chrono::duration<float> secondsLeft = setting.GetStreakEnd() - now;
    return AnalyticsComebackData()
        .SetDaysClaimed(daysClaimed)
        .SetDaysSinceLastSeenDay(daysSinceLastGift.count())   // despite its name, analytics expects the days since the last gift
        .SetIsInStreak(setting.IsInStreak())
        .SetReachedGift(isGiftBoxNext)
        .SetSecondsRemaining(secondsLeft.count());
}

// Called when a video is available, which doubles the player's gold. The gift of the last day can't be doubled.
void PopupComeBack::ShowDoubleButton() {
    if (GetSetting().GetClaimedDaysInStreak() >= lastDay || isClaiming) return;
    doubleButton->GetObject().SetActive(true);
    adLoader->ReportButtonShown(AdPlacement::MainMenu, RewardedVideoType::ComebackBonus);
}

// --- Claiming the gift

// Players who come back every day get a gift on each of seven days. Called when the player taps the button for today's gift. Adds
// the gift to the player's goods, and shows it.
void PopupComeBack::OnClaim() {
    if (!todaysGift || isClaiming) return;
    isClaiming = true;
    const int today = GetSetting().GetClaimedDaysInStreak();   // the first day is 0
    const bool isLastDay = today == lastDay;
    // The gift of the last day is a box with random goods. The other gifts only contain gold.
    if (isLastDay) BundleContents::RandomizeGoods(*todaysGift, GetPlayer(), /*souvenirCount=*/0);
    GetAnalytics().FireComebackClaimed(analyticsRecord);
    Grant(*todaysGift, /*isDouble=*/false);   // another button doubles the gold for watching a video
    const GiftType lookOfBox = isLastDay ? GiftType::LevelWon1 : GiftType::SimpleBox;
    ShowGift(lookOfBox);
}

// Called when the player taps the button that doubles today's gold for watching a video.
void PopupComeBack::OnDouble() {
    if (!todaysGift || isClaiming) return;
    isClaiming = true;
    // Called as soon as the player has watched enough of the video. It may still be open, so the gold is only shown later.
    const auto onEarned = [self = Handle(this), reward = *todaysGift] {
        Bundle doubled = reward;
        doubled.AddGoods(reward);
        if (self) self->Grant(doubled, /*isDouble=*/true);
    };
    // Called when the video is closed, or if it can't be shown.
    const auto onFinished = [self = Handle(this)](bool wasShown, bool isRewarded) {
        if (!self) return;
        if (isRewarded) return self->ShowGift(GiftType::SimpleBox);
        self->isClaiming = false;   // the player can still claim the gold without doubling it
        self->doubleButton->GetObject().SetActive(false);
        PopupManager::GetInstance().ShowErrorPopup(wasShown ? ErrorType::Unknown : ErrorType::NoAdAvailable);
    };
    adLoader->StartAd(onEarned, onFinished, analyticsRecord);
}

// Adds today's gift to the player's goods, and marks the day as claimed. The player only sees the goods when ShowGift() opens a box
// with them. `isDouble` is true if the player has watched a video that doubles the gift.
void PopupComeBack::Grant(Bundle reward, bool isDouble) {
    GetSetting().OnClaimed();
    const auto action = isDouble ? ItemAction::AdsBonus : ItemAction::Bonus;
    const auto reason = isDouble ? ItemReceivedReason::DailyComebackDouble : ItemReceivedReason::DailyComeback;
    GetPlayer().GetConsumables().GrantUnseen({action, reason, ItemReceivedReasonGroup::DailyComeback}, reward);
    granted = std::move(reward);   // for ShowGift()
}

// Opens a box with the goods that were just granted, and then closes this popup.
void PopupComeBack::ShowGift(GiftType type) {
    GiftEffectData data;
    data.gift = {.goods = granted, .giftType = type};
    data.onSeen = data.onClose = [self = Handle(this)] {   // this popup disappears together with the gift
        if (self) self->ClosePopup();
    };
    PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
}

}  // namespace Corvex::Zuzivaz
