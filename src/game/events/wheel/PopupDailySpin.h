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

// The popup of the daily wheel. The player starts the wheel and stops it again. They can then take the prize, or
// watch a video and spin once more. Afterwards, the golden wheel opens.
//
// `shownWheel` is a copy of the wheel's configuration, because a new calendar may replace it while the popup is open.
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
    virtual std::vector<Engine::Handle<SpinWheelView>> GetWheels() const { return {wheel}; }   // wheels that turn at the same time
    virtual Bundle GetPrize() const { return wheel->GetDraw().GetPrize(); }   // what the player has won, but not received yet
    virtual Bundle GrantPrize();
    virtual void Leave();   // called after the player has received the prize
    virtual void ReportTurn(const std::string& action) const { GetSetting().ReportStep("SpinWheelFreeSpinScreen" + action); }

    static LuckyWheelSetting& GetSetting();
    void ShowButtons(const std::vector<Engine::Handle<Engine::Button>>& shown);
    void Turn();
    bool IsTurning() const { return turning.IsRunning(); }

    Engine::Handle<SpinWheelView> wheel;
    Engine::Handle<Engine::Button> spinButton, stopButton, spinHelpButton, spinCloseButton;
    LuckyWheel shownWheel;
    int resetHour = 0;

private:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    CommandEnumerator TurnAndWin();
    CommandEnumerator TurnWheels();
    bool IsRespinAvailable() const;
    CommandEnumerator OfferRespin();
    CommandLibrary::CommandDelegate ShowVideo(std::shared_ptr<bool> wasWatched);
    CommandEnumerator ShowPrize(Bundle prize);

    enum class Mood { Waiting, Watching, Cheering };
    void ShowMood(Mood mood);

    Engine::Handle<Engine::Text> bottomText;
    Engine::Handle<RewardedAdButton> adLoader;
    Engine::Handle<Engine::Image> dog;
    std::vector<Engine::SpriteRef> moods;   // pictures of the dog, indexed by Mood
    SoundEffectType soundPrizeFlies{}, soundPrizeLands{}, soundPrizeCounted{};

    Engine::RunningRoutine turning;
    Engine::RunningRoutine buttonFades;
    bool isStopped = false;
    bool hasWonRespin = false;   // the player has watched a video, and can spin again instead of taking the prize
};

}  // namespace Corvex::Zuzivaz
