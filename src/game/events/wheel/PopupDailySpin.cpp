#include "game/events/wheel/PopupDailySpin.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/buttons/RewardedAdButton.h"
#include "game/audio/AudioController.h"
#include "game/events/wheel/SpinWheel.h"
#include "game/events/wheel/SpinWheelPopups.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupFastForward.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupDailySpin)

namespace {

constexpr double maxSpinSeconds = 8;       // the wheel stops by itself after this time
constexpr double RedeemGiftDelay = 1.5;
constexpr double buttonFadeDuration = 0.15;
constexpr int maxVideoFrames = 60 * 180;   // three minutes

}  // namespace

void PopupDailySpin::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, wheel, spinButton, stopButton, spinHelpButton, spinCloseButton, bottomText, adLoader, dog, moods);
    // The templates use these names, although "Price" should be "Prize".
    fields("soundPriceFly", soundPrizeFlies);
    fields("soundPriceLand", soundPrizeLands);
    fields("soundPriceCount", soundPrizeCounted);
}

LuckyWheelSetting& PopupDailySpin::GetSetting() { return GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(); }

void PopupDailySpin::OnCreate() {
    PopupBase::OnCreate();
    spinButton->clicked.Add(this, &PopupDailySpin::Turn);
    stopButton->clicked.Add(*this, [this] { isStopped = true; });
    spinHelpButton->clicked.Add(*this, [] { PopupManager::GetInstance().ShowPopup<SpinWheelHelpPU>(); });
}

// Each day, the player can win prizes at two wheels: the normal one, which is free, and the golden one. Prepares the popup for one
// of them (GetWheel()), and decides which prize the player will win.
void PopupDailySpin::UpdatePopup(const PopupData&) {
    const bool isFree = GetWheel() == Wheel::Normal;
    const LuckyWheel* normalWheel = GetSetting().GetCurrentConfig();
    const LuckyWheel* ownWheel = isFree ? normalWheel : GetSetting().GetGoldenConfig();
    if (!ownWheel || !normalWheel) throw std::invalid_argument("the spin wheel event isn't active");
    shownWheel = *ownWheel;
    resetHour = static_cast<int>(normalWheel->resetHour);   // when the next day starts, for both wheels
    hasWonRespin = false;
    // The seed stays the same all day. So the prize doesn't change if the player closes this popup and opens it again.
    const int seed = GetSetting().GetSeed(GetWheel());
    wheel->Prepare(SpinDraw(shownWheel, seed));
    const SpinDraw& draw = wheel->GetDraw();
    GetSetting().ReportShownWheel(isFree, draw.analyticsText, wheel->GetWinReward().bundleId, draw.randomNumber);
    bottomText->SetText(GetBottomText());
    dog->SetSprite(moods.at(static_cast<std::size_t>(Mood::Waiting)));
    ShowReadyButtons();
}

void PopupDailySpin::OnDisable() {
    turning.Stop();
    PopupBase::OnDisable();
}

std::string PopupDailySpin::GetBottomText() const { return Translate("pu_spin_normal_text_nextday", resetHour); }

// Called when the popup is completely visible. Starts the animation of the lamps, and tells the wheel's tutorial that it can go on.
void PopupDailySpin::OnFadedIn() {
    PopupBase::OnFadedIn();
    if (IsTurning()) return;   // another popup has only covered this one during a spin
    for (const auto& each : GetWheels()) each->ShowIdle();
    if (auto* lesson = FTUEManager::GetInstance()->GetCurrentFTUE<SpinFTUE>()) {
        lesson->spinStartButton = spinButton;
        ++lesson->internalStep;
    }
}

void PopupDailySpin::OnCloseButton() {
    if (!IsTurning()) ClosePopup();
}

void PopupDailySpin::ShowMood(Mood mood) {
    dog->SetSprite(moods.at(static_cast<std::size_t>(mood)));
    Commands::RunOn(Commands::ShakeTransform(dog), *this);
}

// Hides all buttons except `shown`. Buttons that the player can see now fade out, and can't be pressed meanwhile.
void PopupDailySpin::ShowButtons(const std::vector<Engine::Handle<Engine::Button>>& shown) {
    buttonFades.Stop();
    CommandLibrary::CommandList fades;
    for (const auto& button : GetComponentsInChildren<Engine::Button>(/*withInactive=*/true)) {
        const auto group = button->GetComponent<Engine::CanvasGroup>();
        group->isInteractable = std::ranges::find(shown, button) != shown.end();
        const bool isVisible = button->GetObject().IsActive();   // false for all buttons as long as the popup isn't open
        if (!group->isInteractable && isVisible) {
            fades.push_back(Commands::Sequence(Commands::AlphaTo(group, 0, buttonFadeDuration),
                                               Commands::SetActive(button->GetObject(), false)));
        } else {
            group->alpha = 1;
            button->GetObject().SetActive(group->isInteractable);
        }
    }
    if (!fades.empty()) buttonFades = Commands::RunOn(Commands::Parallel(std::move(fades)), *this);
}

// --- Spinning

void PopupDailySpin::Turn() {
    if (!IsTurning()) turning = Commands::RunOn(TurnAndWin(), *this);
}

// Called when the player starts the wheel. Turns it, and gives the player the prize at which it stops. Before they get the prize,
// they can exchange it for a second spin if they watch a video.
CommandEnumerator PopupDailySpin::TurnAndWin() {
    co_yield TurnWheels();
    co_yield OfferRespin();   // sets `hasWonRespin`
    if (hasWonRespin) {
        wheel->PrepareRespin();
        ShowButtons({spinButton});
        co_return;   // when the player taps the button, this function is called again
    }
    co_yield ShowPrize(GrantPrize());
    co_yield Commands::WaitWhile([] { return PopupManager::IsClosing(); });   // this popup can't close while another one is closing
    Leave();
}

// Turns the wheels until the player stops them, and shows what they have won.
CommandEnumerator PopupDailySpin::TurnWheels() {
    const auto wheels = GetWheels();
    isStopped = false;
    for (const auto& each : wheels) each->StartSpin();
    ShowButtons({stopButton});
    ShowMood(Mood::Watching);
    ReportTurn("Spin");
    const double end = Engine::Clock::GetTime() + maxSpinSeconds;
    co_yield Commands::WaitWhile([=, this] { return !isStopped && Engine::Clock::GetTime() < end; });

    for (const auto& each : wheels) each->StopSpin();
    ShowButtons({});
    ReportTurn("Stop");
    co_yield Commands::WaitForSeconds(0.5);   // so that a double tap on the stop button doesn't fast-forward
    const CommandLibrary::Token fastForward = OfferFastForward(*this);
    co_yield Commands::WaitWhile([wheels] { return std::ranges::any_of(wheels, [](auto& each) { return each->IsTurning(); }); });
    for (const auto& each : wheels) each->Celebrate();
    ShowMood(Mood::Cheering);
    co_yield Commands::WaitForSeconds(RedeemGiftDelay);
}

// Returns true if the player can exchange their prize for a second spin by watching a video.
bool PopupDailySpin::IsRespinAvailable() const {
    const bool hasVideo = adLoader && adLoader->GetAdLoadingState() == RewardedAdLaodingState::Loaded;
    const bool hasSecondPrize = wheel->GetDraw().respinIndex >= 0;   // false after the jackpot, for example
    return shownWheel.respinEnable && hasVideo && hasSecondPrize;
}

// Called when the wheel has stopped at a prize. Asks the player whether they want to watch a video and spin again, instead of
// taking the prize. If they have watched the video, `hasWonRespin` is true afterwards.
CommandEnumerator PopupDailySpin::OfferRespin() {
    const bool wasSecondSpin = hasWonRespin;
    hasWonRespin = false;
    if (wasSecondSpin || !IsRespinAvailable()) co_return;   // there is no third spin

    adLoader->ReportButtonShown(AdPlacement::MainMenu, RewardedVideoType::Respin);
    const auto wantsVideo = std::make_shared<bool>(false);
    PopupSpinWheelRespinData data;
    data.prize = GetPrize();
    data.onClickPlay = [wantsVideo] { *wantsVideo = true; };
    co_yield PopupManager::GetInstance().ShowPopupAndWait<PopupSpinWheelRespin>(data);
    if (!*wantsVideo) co_return;

    adLoader->ReportButtonClick(AdPlacement::MainMenu, RewardedVideoType::Respin);
    const auto wasVideoWatched = std::make_shared<bool>(false);
    co_yield ShowVideo(wasVideoWatched);
    hasWonRespin = *wasVideoWatched;
}

// Returns a command that shows a video, and ends when the video is closed or can't be shown. `wasWatched` becomes true if the
// player has watched the whole video. It is shared, because the video may go on when this popup no longer waits for it.
CommandDelegate PopupDailySpin::ShowVideo(std::shared_ptr<bool> wasWatched) {
    const auto startVideo = [this, wasWatched](Commands::Done done) {
        const auto onRewarded = [wasWatched] { *wasWatched = true; };
        const auto onClosed = [done](bool /*isRewarded*/) { done(); };
        const auto onError = [done] {
            PopupManager::GetInstance().ShowToast(Translate("pu_error_NoAdAvailable"));   // tells why there is no second spin
            done();
        };
        adLoader->StartAd(RewardedVideoType::Respin, onRewarded, onClosed, onError);
    };
    return Commands::WaitForCall(startVideo, maxVideoFrames);   // also ends after three minutes if the service never answers
}

// Shows how the prize flies from the wheel to the counters at the top of the screen. The player already owns it.
CommandEnumerator PopupDailySpin::ShowPrize(Bundle prize) {
    // The golden wheel can have a second wheel inside, which multiplies the prize. The wedge still shows the amount without that.
    wheel->GetHighlight()->UpdateAmount(prize);
    PopupSpinWheelRewardsAnimationData data;
    data.bundle = std::move(prize);
    data.rewardWedge = &wheel->GetWinWedge();
    data.highlightWedge = wheel->GetHighlight();   // lies on top of the wedge, and shows the same prize
    data.startPosition = data.rewardWedge->GetRewardPlace();
    data.maxShowingItem = 18;   // icons that fly for each good
    data.flySound = soundPrizeFlies;
    data.landSound = soundPrizeLands;
    data.countSound = soundPrizeCounted;
    co_yield PopupManager::GetInstance().ShowPopupAndWait<PopupSpinWheelRewardsAnimation>(data);
}

Bundle PopupDailySpin::GrantPrize() { return SpinWheel::GrantFreePrize(GetPrize()); }

// Called when the player has used the free wheel. Opens the golden wheel while this popup fades out. Otherwise the player would see
// the map for a moment.
void PopupDailySpin::Leave() {
    ClosePopup();
    if (!SpinWheel::Open(/*openGoldenSpin=*/true)) return;
    AudioController::GetInstance().FadeOutMusic();
    AudioController::GetInstance().PlayAudio(SoundEffectType::SpinwheelNextWheel);
}

}  // namespace Corvex::Zuzivaz
