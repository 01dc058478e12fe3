#include "game/events/wheel/PopupDailySpin.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/buttons/RewardedAdButton.h"
#include "game/audio/AudioController.h"
#include "game/events/wheel/SpinWheel.h"
#include "game/events/wheel/SpinWheelPopups.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupHaste.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupDailySpin)

namespace {

constexpr double longestSpin = 8;        // seconds, for whoever doesn't stop it
constexpr double RedeemGiftDelay = 1.5;
constexpr int longestVideo = 60 * 180;   // frames

}  // namespace

void PopupDailySpin::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, wheel, spinButton, stopButton, spinHelpButton, spinCloseButton, bottomText, adLoader, dog, moods,
             soundPriceFly, soundPriceLand, soundPriceCount);
}

LuckyWheelSetting& PopupDailySpin::GetSetting() { return GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(); }

void PopupDailySpin::OnCreate() {
    PopupBase::OnCreate();
    spinButton->clicked.Add(this, &PopupDailySpin::Turn);
    stopButton->clicked.Add(*this, [this] { isStopped = true; });
    spinHelpButton->clicked.Add(*this, [] { PopupManager::GetInstance().ShowPU<SpinWheelHelpPU>(); });
}

void PopupDailySpin::UpdatePopup(const PopupData&) {
    const LuckyWheel* current = GetSetting().GetCurrentConfig();
    const LuckyWheel* own = GetWheel() == Wheel::Normal ? current : GetSetting().GetGoldenConfig();
    if (!own) throw std::invalid_argument("no wheel runs");
    day = GetSetting().HoldDay();
    record = *own;
    resetHour = static_cast<int>(current->resetHour);
    respin = Respin::Open;
    wheel->Prepare(SpinDraw(record, GetSetting().GetSeed(GetWheel())));
    const SpinDraw& draw = wheel->GetDraw();
    GetSetting().RecordRewards(GetWheel() == Wheel::Normal, draw.record, wheel->GetWinReward().bundleId, draw.value);
    bottomText->SetText(GetBottomText());
    dog->SetSprite(moods.at(0));
    ShowReadyButtons();
}

void PopupDailySpin::OnDisable() {
    turning.Stop();
    day.reset();
    PopupBase::OnDisable();
}

std::string PopupDailySpin::GetBottomText() const { return Translate("pu_spin_normal_text_nextday", resetHour); }

void PopupDailySpin::OnFadedIn() {
    PopupBase::OnFadedIn();
    if (IsTurning()) return;   // it was covered for a moment
    for (const auto& each : GetWheels()) each->ShowIdle();
    if (auto* lesson = FTUEManager::GetInstance()->GetCurrentFTUE<SpinFTUE>()) {
        lesson->spinStartButton = spinButton;
        ++lesson->internalStep;
    }
}

void PopupDailySpin::OnCloseButton() {
    if (!IsTurning()) ClosePU();
}

void PopupDailySpin::ShowMood(Mood mood) {
    dog->SetSprite(moods.at(static_cast<std::size_t>(mood)));
    Commands::RunOn(Commands::ShakeTransform(dog), *this);
}

void PopupDailySpin::ShowButtons(const std::vector<Engine::Handle<Engine::Button>>& shown) {
    for (const auto& button : GetComponentsInChildren<Engine::Button>(true)) {
        button->GetObject().SetActive(std::ranges::find(shown, button) != shown.end());
    }
}

// --- From the first push to the prize

void PopupDailySpin::Turn() {
    if (!IsTurning()) turning = Commands::RunOn(TurnAndWin(), *this);
}

CommandEnumerator PopupDailySpin::TurnAndWin() {
    co_yield TurnWheels();
    co_yield OfferRespin();
    if (respin == Respin::Won) {
        wheel->PrepareRespin();   // one within it keeps its factor
        ShowButtons({spinButton});
        co_return;   // he pushes again
    }
    co_yield ShowPrize(GrantPrize());
    Leave();
}

CommandEnumerator PopupDailySpin::TurnWheels() {
    const auto wheels = GetWheels();
    isStopped = false;
    for (const auto& each : wheels) each->StartSpin();
    ShowButtons({stopButton});
    ShowMood(Mood::Watching);
    ReportTurn("Spin");
    const double end = Engine::Clock::GetTime() + longestSpin;
    co_yield Commands::WaitWhile([=, this] { return !isStopped && Engine::Clock::GetTime() < end; });

    for (const auto& each : wheels) each->StopSpin();
    ShowButtons({});
    ReportTurn("Stop");
    co_yield Commands::WaitForSeconds(0.5);   // he may have tapped the button twice
    const CommandLibrary::Token haste = OfferHaste(*this);
    co_yield Commands::WaitWhile([wheels] { return std::ranges::any_of(wheels, [](auto& each) { return each->IsTurning(); }); });
    for (const auto& each : wheels) each->Celebrate();
    ShowMood(Mood::Cheering);
    co_yield Commands::WaitForSeconds(RedeemGiftDelay);
}

// A video that fails, or isn't seen to its end, leaves him what he has won.
CommandEnumerator PopupDailySpin::OfferRespin() {
    const bool hasVideo = adLoader && adLoader->GetAdLoadingState() == RewardedAdLaodingState::Loaded;
    if (std::exchange(respin, Respin::Declined) != Respin::Open || !record.respinEnable || !hasVideo) co_return;
    if (wheel->GetDraw().respinIndex < 0) co_return;

    adLoader->OnAdButtonReady(AdPlacement::MainMenu, RewardedVideoType::Respin);
    const auto wantsVideo = std::make_shared<bool>(false);
    SpinWheelChoiceData data;
    data.onClickPlay = [wantsVideo] { *wantsVideo = true; };
    co_yield PopupManager::GetInstance().ShowPUAndWaitForClose<PopupSpinWheelRespin>(data);
    if (!*wantsVideo) co_return;

    adLoader->OnAdButtonClicked(AdPlacement::MainMenu, RewardedVideoType::Respin);
    co_yield Commands::WaitForCall([this](Commands::Done done) {
        adLoader->StartAd(RewardedVideoType::Respin, [this] { respin = Respin::Won; }, [done](bool) { done(); }, done);
    }, longestVideo);
}

CommandEnumerator PopupDailySpin::ShowPrize(Bundle prize) {
    wheel->GetHighlight()->UpdateAmount(prize);   // the inner wheel has multiplied it
    PopupSpinWheelRewardsAnimationData data;
    data.bundle = std::move(prize);
    data.rewardWedge = &wheel->GetWinWedge();
    data.highlightWedge = wheel->GetHighlight();
    data.startPosition = data.rewardWedge->GetRewardPlace();
    data.maxShowingItem = 18;
    data.flySound = soundPriceFly;
    data.landSound = soundPriceLand;
    data.countSound = soundPriceCount;
    co_yield PopupManager::GetInstance().ShowPUAndWaitForClose<PopupSpinWheelRewardsAnimation>(data);
}

Bundle PopupDailySpin::GrantPrize() { return SpinWheel::GrantFreePrize(wheel->GetDraw().GetPrize()); }

void PopupDailySpin::Leave() {
    onClose = [] {
        if (!SpinWheel::Open(true)) return;
        AudioController::GetInstance().FadeOutMusic();
        AudioController::GetInstance().PlayAudio(SoundEffectType::SpinwheelNextWheel);
    };
    ClosePU();
}

}  // namespace Corvex::Zuzivaz
