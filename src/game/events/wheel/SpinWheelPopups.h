#pragma once

#include <functional>
#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/events/wheel/SpinWheelWedge.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/widgets/help/ScrollHelpPage.h"

// The small popups around the wheels.
namespace Corvex::Zuzivaz {

class SpinWheelPopup : public PopupBase {
public:
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::DailySpin; }
};

struct SpinWheelNeedStarPUData : PopupDataBase {
    std::string text;
};

// Tells how many stars are missing, and leads to the next level.
class PopupSpinWheelNeedStars : public SpinWheelPopup {
public:
    void ClosePU() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnClickPlay();

    Engine::Handle<Engine::Text> content;
    Engine::Handle<Engine::Button> playButton;
};

// Two ways on. Whatever else closes it takes the first.
struct SpinWheelChoiceData : PopupDataBase {
    std::function<void()> onClickPlay, onClickClose;
};
class SpinWheelChoice : public SpinWheelPopup {
public:
    float GetBgAlpha() const override { return 0.75f; }
    void ClosePU() override { Choose(&SpinWheelChoiceData::onClickPlay); }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void Choose(std::function<void()> SpinWheelChoiceData::* way);

    Engine::Handle<Engine::Button> playButton, closeButton;
    std::shared_ptr<SpinWheelChoiceData> data;
};

class PopupSpinWheelRespin : public SpinWheelChoice {};      // another spin for a video
class PopupSpinWheelSkipGolden : public SpinWheelChoice {};  // before the player leaves the golden wheel

struct PopupSpinWheelRewardsAnimationData : PopupRewardsFlyData {
    Engine::Handle<SpinWheelWedgeBG> rewardWedge, highlightWedge;
    SoundEffectType flySound{}, landSound{}, countSound{};
};

// The prize leaves its wedge for the counters at the top.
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
