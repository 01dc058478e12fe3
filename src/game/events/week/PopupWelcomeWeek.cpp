#include "game/events/week/PopupWelcomeWeek.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupFastForward.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsComebackData;
using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Handle;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupWelcomeWeekRewardsFly)
REGISTER_COMPONENT(PopupWelcomeWeek)

namespace {

constexpr int lastDay = WelcomeWeekSetting::days - 1;
constexpr float FlySpeed = 10;   // in world units per second
constexpr int MaxParticleAmount = 5;

}  // namespace

void PopupWelcomeWeek::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, adLoader, animationControl, rewardPreview, description, reorderCanvas, collectButton, doubleButton,
             doubleForAdGo, buttonAnimator, buttonsRaycaster, doubleButtonText, bottomText);
}

void PopupWelcomeWeek::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(adLoader, animationControl, rewardPreview, collectButton, doubleButton, doubleForAdGo, buttonAnimator);
    adLoader->available.Add(this, &PopupWelcomeWeek::ShowDoubleButton);
}

WelcomeWeekSetting& PopupWelcomeWeek::GetWeek() { return GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>(); }

// Describes to analytics how far the player is in the week. `dayIndex` is also the number of days that they have claimed before.
AnalyticsComebackData PopupWelcomeWeek::DescribeForAnalytics() const {
    return AnalyticsComebackData()
        .SetDaysClaimed(dayIndex)
        .SetDaysSinceLastSeenDay(static_cast<float>(dayIndex))   // despite its name, analytics expects the index of the day here
        .SetReachedGift(dayIndex == lastDay);
}

// Prepares today's gift. On the first six days, players can get additional gold if they watch a video. On the seventh day, the
// final gift follows instead. Nothing is granted until the player claims the gift.
void PopupWelcomeWeek::UpdatePopup(const PopupData&) {
    const WelcomeWeek* week = GetWeek().GetCurrentConfig();
    dayIndex = GetWeek().GetCurrentClaimIndex();
    finalGift = {};
    const bool offersVideo = week && week->hasDoubleReward && dayIndex < lastDay;
    todaysOffer = GetWeek().GetOffer();
    additionalGold = offersVideo ? todaysOffer.additional[GoodType::Gold] : 0;
    doubleButtonText->SetText(fmt::format("+{}<sprite=\"WeeklyPUCoin\" index=0>", additionalGold));
    bottomText->SetText(Translate("weekly_notification_ad_money", additionalGold));
    description->SetText(dayIndex < lastDay ? Translate("pu_comeback_description", lastDay - dayIndex)
                                         : Translate("pu_comeback_gift"));
    description->GetObject().SetActive(true);
    doubleForAdGo->SetActive(false);            // until a video is available
    buttonsRaycaster->isInteractable = false;   // until the gift can be seen
    DataFramework::Get<AnalyticsDataDispatcher>()->FireComebackShown(DescribeForAnalytics());
}

void PopupWelcomeWeek::OnEnable() {
    PopupBase::OnEnable();
    Commands::RunOn(ShowTodaysGift(), *this);
}

void PopupWelcomeWeek::OnDisable() {
    reorderCanvas->RecoverCanvas();
    PopupBase::OnDisable();
}

// --- Animations

// Shows today's gift until the player has claimed it. On the seventh day, the final gift follows. If the game was closed before the
// player got the final gift, this popup only shows that one.
CommandEnumerator PopupWelcomeWeek::ShowTodaysGift() {
    const CommandLibrary::Token fastForward = OfferFastForward(*this);
    if (GetWeek().FinalRewardUnlocked()) {
        finalGift = GetWeek().TakeFinalReward();
    } else if (!todaysOffer.gift.goods.empty()) {
        co_yield animationControl->PlayMarkerAnimation(todaysOffer.gift);
        co_yield ShowFlyingGift();   // ends when the player has claimed the gift; ClaimGift() then sets `finalGift`
    }
    if (!finalGift.IsEmpty()) co_yield ShowFinalReward(finalGift);
    ClosePopup();
}

// The gift flies in a second popup, which covers this one with a dark background. The gift stops in the middle until the player
// claims it. The buttons for that belong to this popup, so they have to be drawn above the background.
CommandEnumerator PopupWelcomeWeek::ShowFlyingGift() {
    constexpr int openingTimeout = 600;   // frames
    PopupManager& manager = PopupManager::GetInstance();
    const Handle<PopupWelcomeWeekRewardsFly> flightPopup = &manager.TakePopup<PopupWelcomeWeekRewardsFly>();
    flightPopup->onBackButton = [this] {   // the phone's back button claims the gift
        if (buttonsRaycaster->isInteractable) collectButton->clicked();
    };
    const auto isOpening = [flightPopup] { return flightPopup && !flightPopup->GetObject().IsActive(); };
    const auto liftButtons = [this, flightPopup] { reorderCanvas->RaiseUpTo(*flightPopup->GetComponent<Engine::Canvas>()); };
    co_yield Commands::Parallel(
        manager.ShowPopupAndWait(flightPopup, PrepareFlight()),
        Commands::Sequence(Commands::WaitWhile(isOpening, openingTimeout), Commands::Do(liftButtons)));
}

// Each day adds some goods (`contribution`) to the final gift of the week. They fly to a preview of that gift. Prepares this
// preview, and returns where each good arrives.
PopupRewardsFlyData::Destinations PopupWelcomeWeek::PreparePreview() {
    const Bundle& contribution = todaysOffer.contribution;
    GetWeek().PreviewFinalGift(contribution);   // calculates the goods that the next line shows
    rewardPreview->PreparePreview(GetWeek().GetFinalGiftPreview(), contribution);
    PopupRewardsFlyData::Destinations destinations;
    for (const auto& [type, amount] : contribution.goods) {
        const auto previewItem = rewardPreview->GetPlace(type);
        // Goods that the preview doesn't show fly into the box.
        destinations[type] = previewItem ? previewItem : animationControl->GetFinalRewardBox();
    }
    return destinations;
}

// Two things rise out of today's lantern: the gift, and a contribution to the final gift of the week. The contribution flies to the
// preview of the final gift. Then the player can claim the gift, which flies to the counters at the top.
PopupRewardsFlyData PopupWelcomeWeek::PrepareFlight() {
    PopupRewardsFlyData data;
    data.bundles = {todaysOffer.gift, todaysOffer.contribution};
    const PopupRewardsFlyData::Destinations counters;   // empty: goods without a destination fly to their counters
    data.destinations = {counters, PreparePreview()};   // of the gift, and of the contribution
    // These two are only called for the contribution, because the gift has no destination.
    data.onFlyToDestination = [this] { rewardPreview->Open(); };
    data.onArriveActions = {[this](GoodType type) { rewardPreview->OnArrived(type); }};

    // The buttons that claim the gift
    data.onAnimationFinish = [this] { ShowButtons(true); };
    data.claimButton = collectButton;
    data.onPressClaimButton = [this] { ClaimGift(/*withExtraGold=*/false); };
    if (additionalGold > 0) {
        data.claimWithVideoButton = doubleButton;
        data.onPressAdButton = [this](std::function<void()> letGiftFly) { ClaimWithVideo(std::move(letGiftFly)); };
        data.additionalGoldBundle = todaysOffer.additional;
        data.additionalGold = additionalGold;
    }

    // How it looks
    ColorMarker& lantern = animationControl->GetLantern(dayIndex);
    data.startPosition = lantern.GetGiftPlace().GetPosition();
    data.bgAlpha = GetBgAlpha();
    data.useOwnAnimateOpen = true;   // the counters at the top only appear when the gift flies to them
    data.flyToTopSpeed = data.flyToMiddleSpeed = FlySpeed;
    data.maxShowingItem = MaxParticleAmount;
    lantern.Play("ComebackRewardFadeout");
    return data;
}

// On the seventh day, the light moves on to the boat at the end of the path, and the player gets the final gift of the week.
CommandEnumerator PopupWelcomeWeek::ShowFinalReward(Bundle reward) {
    reorderCanvas->RecoverCanvas();   // ShowFlyingGift() may have put this popup's buttons on top
    co_yield animationControl->PlayFinalAnimation();
    description->GetObject().SetActive(false);
    GiftEffectData data;
    data.gift = {.goods = reward, .giftType = GiftType::WelcomeWeekFinalGift};
    data.disableShineScale = true;
    co_yield PopupManager::GetInstance().ShowPopupAndWait<GiftEffect>(data);
}

// --- Buttons

void PopupWelcomeWeek::ShowButtons(bool show) {
    buttonsRaycaster->isInteractable = show;
    buttonAnimator->SetTrigger(show ? "ShowButtons" : "HideButtons");
    if (show) ShowDoubleButton();
}

// Offers additional gold for watching a video. Called when the buttons appear, and when a video becomes available.
void PopupWelcomeWeek::ShowDoubleButton() {
    if (additionalGold <= 0 || adLoader->IsLocked() || !buttonsRaycaster->isInteractable || doubleForAdGo->IsActiveSelf()) return;
    doubleForAdGo->SetActive(true);
    adLoader->ReportButtonShown(AdPlacement::MainMenu, RewardedVideoType::ComebackBonus);
}

// Grants the gift that the popup has shown, and closes today's lantern. `withExtraGold` is true if the player has watched a video.
// On the seventh day, also grants the final gift, which ShowTodaysGift() shows next.
void PopupWelcomeWeek::ClaimGift(bool withExtraGold) {
    ShowButtons(false);
    rewardPreview->Close();
    finalGift = GetWeek().TakeGifts(withExtraGold, /*shown=*/todaysOffer).finalReward;   // empty on all other days
    animationControl->GetLantern(dayIndex).Play("ComebackClaimed");
}

// Shows a video. The gift and the additional gold are granted as soon as the player has earned them. After the video, `letGiftFly`
// shows the gift.
void PopupWelcomeWeek::ClaimWithVideo(std::function<void()> letGiftFly) {
    ShowButtons(false);
    const auto onEarned = [self = Handle(this)] {
        if (self) self->ClaimGift(/*withExtraGold=*/true);
    };
    const auto onFinished = [self = Handle(this), letGiftFly = std::move(letGiftFly)](bool wasShown, bool isRewarded) {
        if (isRewarded) return letGiftFly();
        if (self) self->OfferAgain(wasShown ? ErrorType::Unknown : ErrorType::NoAdAvailable);
    };
    adLoader->StartAd(onEarned, onFinished, DescribeForAnalytics());
}

// There was no reward for the video. Explains why, and then lets the player claim the gift without the additional gold.
void PopupWelcomeWeek::OfferAgain(ErrorType reason) {
    additionalGold = 0;
    doubleForAdGo->SetActive(false);
    PopupManager::GetInstance().ShowErrorPopup(reason).onClose = [self = Handle(this)] {
        if (self) self->ShowButtons(true);
    };
}

}  // namespace Corvex::Zuzivaz
