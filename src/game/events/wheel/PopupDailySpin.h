#pragma once

#include <memory>
#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/events/wheel/SpinWheelView.h"
#include "game/popups/framework/PopupBase.h"
#include "game/state/events/LuckyWheelSetting.h"

namespace Corvex {
class RewardedAdButton;
}

namespace Corvex::Zuzivaz {

// The day's wheel: the player turns it, stops it, may turn it once more for a video, and then sees the golden one.
//
// It keeps what it was opened with: the calendar may be replaced meanwhile, and the day waits until the wheel is closed.
class PopupDailySpin : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.82f; }
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::DailySpin; }
    bool GetPlayCloseSound() const override { return false; }

    void Describe(Engine::Fields& fields) override;

protected:
    using Wheel = LuckyWheelSetting::Wheel;

    void OnCreate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnFadedIn() override;
    void OnCloseButton() override;

    virtual Wheel GetWheel() const { return Wheel::Normal; }
    virtual void ShowReadyButtons() { ShowButtons({spinButton, spinHelpButton, spinCloseButton}); }
    virtual std::string GetBottomText() const;
    virtual std::vector<Engine::Handle<SpinWheelView>> GetWheels() const { return {wheel}; }   // that turn together
    virtual Bundle GrantPrize();
    virtual void Leave();   // with the prize
    virtual void ReportTurn(const std::string& action) const { GetSetting().ReportStep("SpinWheelFreeSpinScreen" + action); }

    static LuckyWheelSetting& GetSetting();
    void ShowButtons(const std::vector<Engine::Handle<Engine::Button>>& shown);
    void Turn();
    bool IsTurning() const { return turning.IsRunning(); }

    Engine::Handle<SpinWheelView> wheel;
    Engine::Handle<Engine::Button> spinButton, stopButton, spinHelpButton, spinCloseButton;
    LuckyWheel record;      // of this wheel
    int resetHour = 0;

private:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    CommandEnumerator TurnAndWin();
    CommandEnumerator TurnWheels();
    CommandEnumerator OfferRespin();
    CommandEnumerator ShowPrize(Bundle prize);

    enum class Mood { Waiting, Watching, Cheering };
    void ShowMood(Mood mood);

    Engine::Handle<Engine::Text> bottomText;
    Engine::Handle<RewardedAdButton> adLoader;
    Engine::Handle<Engine::Image> dog;       // who is with the player, whatever comes
    std::vector<Engine::SpriteRef> moods;    // of his
    SoundEffectType soundPriceFly{}, soundPriceLand{}, soundPriceCount{};

    std::shared_ptr<void> day;
    Engine::RunningRoutine turning;
    bool isStopped = false;
    enum class Respin { Open, Won, Declined } respin = Respin::Open;
};

}  // namespace Corvex::Zuzivaz
