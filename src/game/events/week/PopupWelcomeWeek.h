#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/events/week/DoubleComebackRewardAdManager.h"
#include "game/events/week/WelcomeWeekAnimationControl.h"
#include "game/events/week/WelcomeWeekRewardPreview.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/widgets/layout/ReorderCanvas.h"

namespace Corvex::Zuzivaz {

// Shows how the daily gift flies to its counters. This popup is open together with PopupWelcomeWeek, whose buttons claim the gift.
class PopupWelcomeWeekRewardsFly : public PopupRewardsFly {};

// The daily gift. It is the first thing that the player gets when they start the game on a new day. A light moves to today's
// lantern, and the gift rises out of the lantern. The player can claim the gift, or watch a video for additional gold. On the
// seventh day, a larger gift follows.
//
// Nothing is granted until the player claims the gift. If they leave before that, they get the same gift the next time.
class PopupWelcomeWeek : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.5f; }
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::DailyComeback; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    static WelcomeWeekSetting& GetWeek();
    AnalyticsDataDispatching::AnalyticsComebackData DescribeForAnalytics() const;

    CommandEnumerator ShowTodaysGift();
    CommandEnumerator ShowFlyingGift();
    PopupRewardsFlyData PrepareFlight();
    PopupRewardsFlyData::Destinations PreparePreviewOfFinalGift();
    void AddClaimButtons(PopupRewardsFlyData& data);
    CommandEnumerator ShowFinalReward(Bundle reward);

    void ClaimGift(bool withExtraGold);
    void ClaimWithVideo(std::function<void()> letGiftFly);
    void OfferAgain(const std::string& reason);   // shows the reason, and then offers the gift without the video

    void ShowButtons(bool show);
    void ShowDoubleButton();   // does nothing until a video is available

    Engine::Handle<DoubleComebackRewardAdManager> adLoader;
    Engine::Handle<WelcomeWeekAnimationControl> animationControl;
    Engine::Handle<WelcomeWeekRewardPreview> rewardPreview;
    Engine::Handle<Engine::Text> description;
    Engine::Handle<ReorderCanvas> reorderCanvas;         // lifts the buttons above the dark background of the flying gift
    Engine::Handle<Engine::Button> collectButton, doubleButton;
    Engine::Handle<Engine::SceneObject> doubleForAdGo;   // contains doubleButton and its texts
    Engine::Handle<Engine::Animator> buttonAnimator;
    Engine::Handle<Engine::CanvasGroup> buttonsRaycaster;
    Engine::Handle<Engine::Text> doubleButtonText, bottomText;

    int dayIndex = 0;   // 0 on the first day
    WelcomeWeekSetting::Offer todaysOffer;   // today's gift, as the popup shows it
    int additionalGold = 0;            // gold for watching a video; 0 if no video is offered
    Bundle finalGift;                  // empty until the player has claimed the gift of the seventh day
};

}  // namespace Corvex::Zuzivaz
