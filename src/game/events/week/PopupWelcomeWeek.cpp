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
#include "game/popups/messages/PopupMessage.h"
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
    LIST_FIELDS(fields, adLoader, animationControl, rewardPreview, description, reorderCanvas, collectButton, doubleButton,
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

// The player gets a gift on each of seven days, and a larger one after that. On the first six days, they can also watch a video for
// additional gold. Prepares the popup for today's gift, which isn't granted before the player claims it.
void PopupWelcomeWeek::UpdatePopup(const PopupData&) {
    const WelcomeWeek* week = GetWeek().GetCurrentConfig();
    dayIndex = GetWeek().GetCurrentClaimIndex();   // 0 on the first day
    todaysOffer = GetWeek().GetOffer();
    finalGift = {};   // the larger gift, which ClaimGift() sets on the seventh day
    const int daysLeft = lastDay - dayIndex;
    description->SetText(daysLeft > 0 ? Translate("pu_comeback_description", daysLeft) : Translate("pu_comeback_gift"));
    description->GetObject().SetActive(true);   // was hidden if the popup has shown the larger gift before

    // The player can watch a video for additional gold. Some names call this "double", although the amount can be different.
    const bool offersVideo = week && week->hasDoubleReward && daysLeft > 0;
    additionalGold = offersVideo ? todaysOffer.additional[GoodType::Gold] : 0;
    doubleButtonText->SetText(fmt::format("+{}<sprite=\"WeeklyPUCoin\" index=0>", additionalGold));
    bottomText->SetText(Translate("weekly_notification_ad_money", additionalGold));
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

// The player gets a gift on each of seven days, and a larger one (`finalGift`) after the seventh. Shows the gift of this day, and
// waits until the player claims it.
CommandEnumerator PopupWelcomeWeek::ShowTodaysGift() {
    const CommandLibrary::Token fastForward = OfferFastForward(*this);   // taps speed up the animations as long as this exists
    if (GetWeek().FinalRewardUnlocked()) {
        // Last time, the game was closed after the player had claimed the seventh gift, but before they got the larger one.
        finalGift = GetWeek().TakeFinalReward();
    } else if (!todaysOffer.gift.goods.empty()) {
        co_yield animationControl->PlayMarkerAnimation(todaysOffer.gift);   // a lantern opens, with the gift in it
        co_yield ShowFlyingGift();   // ends when the player has claimed the gift; on the seventh day, ClaimGift() sets `finalGift`
    }
    if (!finalGift.IsEmpty()) co_yield ShowFinalReward(finalGift);
    ClosePopup();
}

// Shows how today's gift flies out of its lantern, and waits until the player has claimed it. This happens in a second popup, whose
// dark background covers this one. But the buttons that claim the gift belong to this popup. So they have to be lifted above the
// background when the second popup is open.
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

// Each day, the player gets a gift out of a lantern. Prepares the animation that shows this. Some other goods rise out of the
// lantern together with the gift. They are added to the larger gift that the player gets after seven days, and fly to a preview of
// it. Today's gift waits until the player claims it. Then it flies to the counters at the top of the screen.
PopupRewardsFlyData PopupWelcomeWeek::PrepareFlight() {
    PopupRewardsFlyData data;
    data.bundles = {todaysOffer.gift, todaysOffer.contribution};
    const PopupRewardsFlyData::Destinations counters;   // empty, because goods without a destination fly to their counters
    data.destinations = {counters, PreparePreviewOfFinalGift()};   // in the same order as `bundles`
    // The next two functions are only called for the goods that fly to the preview.
    data.onFlyToDestination = [this] { rewardPreview->Open(); };
    data.onArriveActions = {[this](GoodType type) { rewardPreview->OnArrived(type); }};
    AddClaimButtons(data);

    ColorMarker& lantern = animationControl->GetLantern(dayIndex);
    data.startPosition = lantern.GetGiftPlace().GetPosition();
    data.bgAlpha = GetBgAlpha();
    data.useOwnAnimateOpen = true;   // the counters appear when the gift flies to them, and not already when the popup opens
    data.flyToTopSpeed = data.flyToMiddleSpeed = FlySpeed;
    data.maxShowingItem = MaxParticleAmount;
    lantern.Play("ComebackRewardFadeout");   // the gift disappears from the lantern, because it flies now
    return data;
}

// After seven daily gifts, the player gets a larger one. Each day adds some goods to it (`contribution`), which fly to a preview of
// that gift. Fills the preview with what the larger gift contains so far. Returns where each good of today arrives.
PopupRewardsFlyData::Destinations PopupWelcomeWeek::PreparePreviewOfFinalGift() {
    const Bundle& contribution = todaysOffer.contribution;
    GetWeek().PreviewFinalGift(contribution);   // adds today's goods to the result of GetFinalGiftPreview()
    rewardPreview->PreparePreview(/*gathered=*/GetWeek().GetFinalGiftPreview(), /*arriving=*/contribution);
    PopupRewardsFlyData::Destinations destinations;
    for (const auto& [type, amount] : contribution.goods) {
        const auto placeInPreview = rewardPreview->GetPlace(type);
        // The preview is only empty if the daily gifts have just been removed from the game's configuration. In that case, the
        // goods fly to the picture of the larger gift.
        destinations[type] = placeInPreview ? placeInPreview : animationControl->GetFinalRewardBox();
    }
    return destinations;
}

// Today's gift flies to the middle of the screen and waits there. Adds the buttons with which the player claims it. One of them
// first shows a video, for which the player gets additional gold.
void PopupWelcomeWeek::AddClaimButtons(PopupRewardsFlyData& data) {
    data.onAnimationFinish = [this] { ShowButtons(true); };   // called when the gift is in the middle of the screen
    data.claimButton = collectButton;
    data.onPressClaimButton = [this] { ClaimGift(/*withExtraGold=*/false); };
    if (additionalGold <= 0) return;   // there is no video today
    data.claimWithVideoButton = doubleButton;
    data.onPressAdButton = [this](std::function<void()> letGiftFly) { ClaimWithVideo(std::move(letGiftFly)); };
    data.additionalGoldBundle = todaysOffer.additional;
    data.additionalGold = additionalGold;
}

// On the seventh day, the light moves on to the boat at the end of the path, and the player gets the final gift of the week.
CommandEnumerator PopupWelcomeWeek::ShowFinalReward(Bundle reward) {
    reorderCanvas->RecoverCanvas();   // ShowFlyingGift() may have put this popup's buttons on top
    co_yield animationControl->PlayFinalAnimation();
    description->GetObject().SetActive(false);
    GiftEffectData data;
    data.gift = {.goods = reward, .giftType = GiftType::WelcomeWeekFinalGift};
    data.disableShineScale = true;   // the glow around the gift keeps its size
    data.onSeen = [this] { Close(); };   // this popup disappears together with the gift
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

// Called when the player claims today's gift. `withExtraGold` is true if they have watched a video for additional gold.
void PopupWelcomeWeek::ClaimGift(bool withExtraGold) {
    ShowButtons(false);
    rewardPreview->Close();
    // Adds today's gift to the player's goods. On the seventh day, they also get a larger gift, which ShowTodaysGift() shows next.
    // On all other days, `finalGift` stays empty.
    finalGift = GetWeek().TakeGifts(withExtraGold).finalReward;
    animationControl->GetLantern(dayIndex).Play("ComebackClaimed");
    if (finalGift.IsEmpty()) Close();   // waits until the gift has flown to its counter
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
        if (self) self->OfferAgain(Translate(wasShown ? "dailyGift_videoTooShort" : "pu_error_NoAdAvailable"));
    };
    adLoader->StartAd(onEarned, onFinished, DescribeForAnalytics());
}

// There was no reward for the video. Explains why, and then lets the player claim the gift without the additional gold.
void PopupWelcomeWeek::OfferAgain(const std::string& reason) {
    additionalGold = 0;
    doubleForAdGo->SetActive(false);
    ShowError(reason).onClose = [self = Handle(this)] {
        if (self) self->ShowButtons(true);
    };
}

}  // namespace Corvex::Zuzivaz
