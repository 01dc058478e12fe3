#pragma once

#include <functional>
#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/events/wheel/SpinWheelWedge.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/widgets/help/ScrollHelpPage.h"

// Small popups that belong to the daily wheel and the golden wheel.
namespace Corvex::Zuzivaz {

class SpinWheelPopup : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::DailySpin; }
};

struct SpinWheelNeedStarPUData : PopupDataBase {
    std::string text;
};

// Tells the player how many stars they still need for a free spin. The player can start the next level from here.
class PopupSpinWheelNeedStars : public SpinWheelPopup {
public:
    void ClosePopup() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnClickPlay();

    Engine::Handle<Engine::Text> content;
    Engine::Handle<Engine::Button> playButton;
};

// The callbacks of a SpinWheelChoice, which has two buttons. The phone's back button calls onClickClose. If
// the popup is closed in any other way, onClickPlay is called.
struct SpinWheelChoiceData : PopupDataBase {
    std::function<void()> onClickPlay, onClickClose;
};
class SpinWheelChoice : public SpinWheelPopup {
public:
    float GetBgAlpha() const override { return 0.75f; }
    void ClosePopup() override { Choose(&SpinWheelChoiceData::onClickPlay); }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void Choose(std::function<void()> SpinWheelChoiceData::* callback);

    Engine::Handle<Engine::Button> playButton, closeButton;
    std::shared_ptr<SpinWheelChoiceData> data;
};

class PopupSpinWheelSkipGolden : public SpinWheelChoice {};   // asks if the player wants to leave the golden wheel

struct PopupSpinWheelRespinData : SpinWheelChoiceData {
    Bundle prize;
};

// Offers a second spin for watching a video. Shows the prize that the player would lose.
class PopupSpinWheelRespin : public SpinWheelChoice {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<RewardItemCreator> prize;
};

struct PopupSpinWheelRewardsAnimationData : PopupRewardsFlyData {
    Engine::Handle<SpinWheelWedgeBG> rewardWedge, highlightWedge;
    SoundEffectType flySound{}, landSound{}, countSound{};
};

// Shows how the prize flies from its wedge to the counters at the top of the screen.
class PopupSpinWheelRewardsAnimation : public PopupRewardsFly {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::DailySpin; }

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnFadedIn() override;

private:
    std::shared_ptr<PopupSpinWheelRewardsAnimationData> data;
};

struct SpinWheelHelpData : PopupDataBase {
    int Page = 0;
};

// Explains the wheels, page by page.
class SpinWheelHelpPU : public SpinWheelPopup {
public:
    float GetBgAlpha() const override { return 0.85f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<ScrollHelpPage> pages;
};

}  // namespace Corvex::Zuzivaz
