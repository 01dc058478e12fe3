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

// Lets the day's gift fly, over the popup whose buttons take it.
class PopupWelcomeWeekRewardsFly : public PopupRewardsFly {};

// The first thing in the morning: a light runs on to today's float, and its gift rises out of it to be taken, or doubled for a
// video. On the seventh day the large one follows. Until he takes it nothing is claimed: whoever leaves finds it again.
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
    AnalyticsDataDispatching::AnalyticsComebackData MakeRecord() const;

    CommandEnumerator Present();
    CommandEnumerator LetFly();
    PopupRewardsFlyData MakeFlight();
    CommandEnumerator ShowFinalReward(Bundle reward);

    void Take(bool isDouble);
    void Watch(std::function<void()> fly);
    void OfferAgain(ErrorType reason);        // without the video

    void ShowButtons(bool show);
    void ShowDoubleButton();                  // once there is a video

    Engine::Handle<DoubleComebackRewardAdManager> adLoader;
    Engine::Handle<WelcomeWeekAnimationControl> animationControl;
    Engine::Handle<WelcomeWeekRewardPreview> rewardPreview;
    Engine::Handle<Engine::Text> description;
    Engine::Handle<ReorderCanvas> reorderCanvas;         // what has to be seen and tapped, over the darkness behind a flight
    Engine::Handle<Engine::Button> collectButton, doubleButton;
    Engine::Handle<Engine::SceneObject> doubleForAdGo;   // the button with what it says
    Engine::Handle<Engine::Animator> buttonAnimator;
    Engine::Handle<Engine::CanvasGroup> buttonsRaycaster;
    Engine::Handle<Engine::Text> doubleButtonText, bottomText;

    int today = 0;
    WelcomeWeekSetting::Offer offer;          // as shown
    int additionalGold = 0;                   // 0: no video is offered
    WelcomeWeekSetting::Gifts gifts;          // that he has taken
};

}  // namespace Corvex::Zuzivaz
