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

AnalyticsComebackData PopupWelcomeWeek::MakeRecord() const {
    return AnalyticsComebackData()
        .SetDaysClaimed(today)
        .SetDaysSinceLastSeenDay(static_cast<float>(today))
        .SetReachedGift(today == lastDay);
}

void PopupWelcomeWeek::UpdatePopup(const PopupData&) {
    const WelcomeWeek* week = GetWeek().GetCurrentConfig();
    today = GetWeek().GetCurrentClaimIndex();
    gifts = {};
    const bool offersVideo = week && week->hasDoubleReward && today < lastDay;
    offer = GetWeek().GetOffer();
    additionalGold = offersVideo ? offer.additional[GoodType::Gold] : 0;
    doubleButtonText->SetText(fmt::format("+{}<sprite=\"WeeklyPUCoin\" index=0>", additionalGold));
    bottomText->SetText(Translate("weekly_notification_ad_money", additionalGold));
    description->SetText(today < lastDay ? Translate("pu_comeback_description", lastDay - today)
                                         : Translate("pu_comeback_gift"));
    description->GetObject().SetActive(true);
    doubleForAdGo->SetActive(false);
    buttonsRaycaster->isInteractable = false;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireComebackShown(MakeRecord());
}

void PopupWelcomeWeek::OnEnable() {
    PopupBase::OnEnable();
    Commands::RunOn(Present(), *this);
}

void PopupWelcomeWeek::OnDisable() {
    reorderCanvas->RecoverCanvas();
    PopupBase::OnDisable();
}

// --- Animations

CommandEnumerator PopupWelcomeWeek::Present() {
    const CommandLibrary::Token fastForward = OfferFastForward(*this);
    if (GetWeek().FinalRewardUnlocked()) {
        gifts.finalReward = GetWeek().TakeFinalReward();
    } else if (!offer.gift.goods.empty()) {
        co_yield animationControl->PlayMarkerAnimation(offer.gift);
        co_yield LetFly();
    }
    if (!gifts.finalReward.IsEmpty()) co_yield ShowFinalReward(gifts.finalReward);
    ClosePU();
}

CommandEnumerator PopupWelcomeWeek::LetFly() {
    PopupManager& manager = PopupManager::GetInstance();
    const Handle<PopupWelcomeWeekRewardsFly> flight = &manager.GetPu<PopupWelcomeWeekRewardsFly>();
    flight->onBackButton = [this] {
        if (buttonsRaycaster->isInteractable) collectButton->clicked();
    };
    const auto lift = [this, flight] { reorderCanvas->PutCanvasOnTop(*flight->GetComponent<Engine::Canvas>()); };
    co_yield Commands::Parallel(
        manager.ShowPUAndWaitForClose(flight, MakeFlight()),
        Commands::Sequence(Commands::WaitWhile([flight] { return flight && !flight->GetObject().IsActive(); }, 600),
                           Commands::Do(lift)));
}

PopupRewardsFlyData PopupWelcomeWeek::MakeFlight() {
    const Bundle& contribution = offer.contribution;
    GetWeek().AddVisualContribution(contribution);
    rewardPreview->PreparePreview(GetWeek().GetFinalDayVisualRewards(), contribution);

    PopupRewardsFlyData data;
    data.bundles = {offer.gift, contribution};
    data.destinations.resize(2);
    for (const auto& [type, amount] : contribution.goods) {
        const auto place = rewardPreview->GetPlace(type);
        data.destinations[1][type] = place ? place : animationControl->GetFinalRewardBox();
    }
    data.onArriveActions = {[this](GoodType type) { rewardPreview->OnArrived(type); }};
    data.onStartFlyToBottom = [this] { rewardPreview->Open(); };
    data.onAnimationFinish = [this] { ShowButtons(true); };
    data.claimNormalReward = collectButton;
    data.onPressClaimButton = [this] { Take(false); };
    if (additionalGold > 0) {
        data.claimAdReward = doubleButton;
        data.onPressAdButton = [this](std::function<void()> fly) { Watch(std::move(fly)); };
        data.additionalGoldBundle = offer.additional;
        data.additionalGold = additionalGold;
    }
    ColorMarker& marker = animationControl->GetMarker(today);
    data.startPosition = marker.GetGiftPlace().GetPosition();
    data.bgAlpha = GetBgAlpha();
    data.useOwnAnimateOpen = true;
    data.flyToTopSpeed = data.flyToMiddleSpeed = FlySpeed;
    data.maxShowingItem = MaxParticleAmount;
    marker.Play("ComebackRewardFadeout");
    return data;
}

CommandEnumerator PopupWelcomeWeek::ShowFinalReward(Bundle reward) {
    reorderCanvas->RecoverCanvas();
    co_yield animationControl->PlayFinalAnimation();
    description->GetObject().SetActive(false);
    GiftEffectData data;
    data.gift = {.goods = reward, .giftType = GiftType::WelcomeWeekFinalGift};
    data.disableShineScale = true;
    co_yield PopupManager::GetInstance().ShowPUAndWaitForClose<GiftEffect>(data);
}

// --- Buttons

void PopupWelcomeWeek::ShowButtons(bool show) {
    buttonsRaycaster->isInteractable = show;
    buttonAnimator->SetTrigger(show ? "ShowButtons" : "HideButtons");
    if (show) ShowDoubleButton();
}

void PopupWelcomeWeek::ShowDoubleButton() {
    if (additionalGold <= 0 || adLoader->IsLocked() || !buttonsRaycaster->isInteractable || doubleForAdGo->IsActiveSelf()) return;
    doubleForAdGo->SetActive(true);
    adLoader->OnAdButtonReady(AdPlacement::MainMenu, RewardedVideoType::ComebackBonus);
}

void PopupWelcomeWeek::Take(bool isDouble) {
    ShowButtons(false);
    rewardPreview->Close();
    gifts = GetWeek().TakeGifts(isDouble, offer);
    animationControl->GetMarker(today).Play("ComebackClaimed");
}

void PopupWelcomeWeek::Watch(std::function<void()> fly) {
    ShowButtons(false);
    const auto finish = [self = Handle(this), fly = std::move(fly)](bool success, bool rewarded) {
        if (rewarded) return fly();
        if (self) self->OfferAgain(success ? ErrorType::Unknown : ErrorType::NoAdAvailable);
    };
    adLoader->StartAd([self = Handle(this)] { if (self) self->Take(true); }, finish, MakeRecord());
}

void PopupWelcomeWeek::OfferAgain(ErrorType reason) {
    additionalGold = 0;
    doubleForAdGo->SetActive(false);
    PopupManager::GetInstance().ShowErrorPU(reason).onClose = [self = Handle(this)] {
        if (self) self->ShowButtons(true);
    };
}

}  // namespace Corvex::Zuzivaz
