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

void ComebackDay::Describe(Engine::Fields& fields) { AUTHORED(fields, selection, dayText, check, coin, amountText); }

// Shows a day in the list of gifts: whether its gift is claimed, or how much gold the player will get. The last day has a gift box
// instead of gold, so it has no texts about gold.
void ComebackDay::Init(int day, CombackCoinState state, int amount) {
    const bool isPast = state == CombackCoinState::Past;
    dayText->SetText(state == CombackCoinState::Today ? Translate("pu_comeback_today") : Translate("pu_comeback_day", day + 1));
    selection->SetActive(state == CombackCoinState::Today);
    if (check) check->SetActive(isPast);
    if (coin) coin->SetActive(!isPast);
    const bool showsAmount = state == CombackCoinState::Future;   // the button that claims today's gift shows today's amount
    if (amountText) amountText->SetText(showsAmount ? fmt::format("x{}", amount) : "");
}

void PopupComeBack::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, days, claimButton, doubleButton, claimGiftButton, description, goldText, doubledGoldText, adLoader);
}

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

// Shows the gifts for seven days in a row. Players who missed a day start again with the first gift.
void PopupComeBack::UpdatePopup(const PopupData&) {
    using enum CombackCoinState;
    ComebackSetting& setting = GetSetting();
    if (!setting.IsInStreak()) setting.SetClaimedDaysInStreak(0);
    const int currentDay = setting.GetClaimedDaysInStreak();   // starts at 0
    for (int day = 0; day < std::ssize(days); ++day) {
        const auto state = day < currentDay ? Past : day == currentDay ? Today : Future;
        days[day]->Init(day, state, GetReward(day).value_or(Bundle())[GoodType::Gold]);
    }
    isClaiming = false;
    const int daysLeft = lastDay - currentDay;
    const bool isGoldDay = daysLeft > 0, isLastDay = daysLeft == 0;   // on the last day, the player gets a gift box
    claimButton->GetObject().SetActive(isGoldDay);
    claimGiftButton->GetObject().SetActive(isLastDay);
    doubleButton->GetObject().SetActive(false);   // until a video is available
    description->SetText(isGoldDay ? Translate("pu_comeback_description", daysLeft) : Translate("pu_comeback_gift"));
    todaysGift = GetReward(currentDay);
    const int gold = todaysGift.value_or(Bundle())[GoodType::Gold];
    goldText->SetText(std::to_string(gold));
    doubledGoldText->SetText(std::to_string(2 * gold));

    analyticsRecord = DescribeForAnalytics();
    GetAnalytics().FireComebackShown(analyticsRecord);
}

// Describes to analytics how far the player is in the series of gifts.
AnalyticsComebackData PopupComeBack::DescribeForAnalytics() {
    const ComebackSetting& setting = GetSetting();
    const int daysClaimed = setting.GetClaimedDaysInStreak();
    const auto now = Extension::GetLocalNow();
    const std::chrono::duration<float, std::chrono::days::period> daysSinceLast = now - setting.GetLastRewardedDay();
    const std::chrono::duration<float> secondsLeft = setting.GetStreakEnd() - now;
    return AnalyticsComebackData()
        .SetDaysClaimed(daysClaimed)
        .SetDaysSinceLastSeenDay(daysSinceLast.count())
        .SetIsInStreak(setting.IsInStreak())
        .SetReachedGift(setting.IsInStreak() && daysClaimed == lastDay)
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

// Shows a video that doubles today's gold. The gold is granted as soon as the player has earned it, but only shown after the video.
// If the video can't be shown, or if the player closes it too early, there is an error message, and they can still claim the usual
// gift.
void PopupComeBack::OnDouble() {
    if (!todaysGift || isClaiming) return;
    isClaiming = true;
    const auto onEarned = [self = Handle(this), reward = *todaysGift] {
        Bundle doubled = reward;
        doubled.AddGoods(reward);
        if (self) self->Grant(doubled, /*isDouble=*/true);
    };
    const auto onFinished = [self = Handle(this)](bool wasShown, bool isRewarded) {
        if (!self) return;
        if (isRewarded) return self->ShowGift(GiftType::SimpleBox);
        self->isClaiming = false;
        self->doubleButton->GetObject().SetActive(false);
        PopupManager::GetInstance().ShowErrorPopup(wasShown ? ErrorType::Unknown : ErrorType::NoAdAvailable);
    };
    adLoader->StartAd(onEarned, onFinished, analyticsRecord);
}

void PopupComeBack::Grant(Bundle reward, bool isDouble) {
    GetSetting().OnClaimed();
    const auto action = isDouble ? ItemAction::AdsBonus : ItemAction::Bonus;
    const auto reason = isDouble ? ItemReceivedReason::DailyComebackDouble : ItemReceivedReason::DailyComeback;
    GetPlayer().GetConsumables().GrantUnseen({action, reason, ItemReceivedReasonGroup::DailyComeback}, reward);
    granted = std::move(reward);
}

// Opens a box with the goods that were just granted, and then closes this popup.
void PopupComeBack::ShowGift(GiftType type) {
    GiftEffectData data;
    data.gift = {.goods = granted, .giftType = type};
    data.onClose = [self = Handle(this)] {
        if (self) self->ClosePopup();
    };
    PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
}

}  // namespace Corvex::Zuzivaz
