// The parts of PopupManager that open specific popups.
#include "engine/core/Clock.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/banners/PopupStageBanner.h"
#include "game/popups/banners/PopupStageBannerFirstWins.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupErrorCode.h"
#include "game/popups/messages/PopupHelp.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/AutoPopupsSetting.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Popup {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using namespace Zuzivaz;

namespace {

constexpr double bannerDuration = 0.5;
constexpr double firstWinDelay = 0.25, firstWinDuration = 2;
constexpr int maxTransitionFrames = 120;
constexpr double bannerLimit = 5;   // maximum time in seconds for which a banner delays other popups

class QueueBlock {
public:
    QueueBlock(double& until, double seconds) : until(until) { until = Engine::Clock::GetUnscaledTime() + seconds; }
    ~QueueBlock() { until = 0; }
    QueueBlock(const QueueBlock&) = delete;

private:
    double& until;
};

}  // namespace

void PopupManager::ShowHelpPu(HelpPuType helpPuType) {
    FTUEManager::GetInstance()->StepFTUE(FTUEGameState::Interaction);
    HelpPuData data(helpPuType);
    data.spinner = ShowSpinner();
    ShowPopupSafe<PopupHelp>(std::move(data));
}

PopupBase& PopupManager::ShowErrorPU(ErrorType errorType) {
    MessageData data;
    data.errorType = errorType;
    return ShowPU<PopupMessage>(OpenFlags::None, data);
}

PopupBase& PopupManager::ShowServerUnreachablePU(ErrorCodes errorCode) {
    return ShowServerUnreachablePU(ComposedErrorCode(errorCode));
}

PopupBase& PopupManager::ShowServerUnreachablePU(const ComposedErrorCode& errorCode) {
    return ShowPU<PopupErrorCode>(OpenFlags::None, PopupErrorCodeData(errorCode));
}

CommandEnumerator PopupManager::ShowAutoPopups(Placements placement, std::optional<LevelEndgameState> levelEndgameState,
                                               Action afterAction) {
    const auto autoPopups = GetConfiguration().autoPopups;
    for (const AutoPopup& popup : autoPopups) co_yield ShowAutoPopup(popup, placement, levelEndgameState);
    if (afterAction) afterAction();
}

CommandEnumerator PopupManager::ShowAutoPopup(AutoPopup popup, Placements placement, std::optional<LevelEndgameState>) {
    const Engine::Handle<PopupBase> copy = GetAutoPopup(popup.id);
    if (!copy) co_return;
    AutoPopupSetting& setting = GetPlayer().GetSettings().GetAutoPopups().Assign(popup);
    if (!popup.IsValidPlacement(placement) || !setting.CanShowConfigurable(popup) ||
        FTUEManager::GetInstance()->IsRunning()) {
        copy->Hide();
        co_return;
    }
    Zuzivaz::PopupDataBase data;
    data.onSeen = [&setting, popup] { setting.UpdateConfigurable(popup); };
    co_yield ShowPUAndWaitForClose(copy, data);
}

void PopupManager::ShowStageBannerPU(const std::string& text, bool) { Run(ShowBanner(text)); }

CommandEnumerator PopupManager::ShowBanner(std::string text) {
    const Engine::Handle<PopupBase> banner = GetPu<PopupStageBanner>();
    if (!Prepare(*banner, StageBannerData(std::move(text)), OpenFlags::None)) co_return;
    const QueueBlock block(queueBlockedUntil, bannerLimit);
    {
        const CommandLibrary::Token hold = opening.Hold();
        co_yield Push(banner);
    }
    co_yield Commands::WaitForSeconds(bannerDuration);
    co_yield CloseBanner(banner);
}

// Runs on PopupManager, so that the banner closes even if the level is destroyed before.
CommandEnumerator PopupManager::ShowStageBannerFirstWinPU(int retryCount) {
    const auto shown = Run(ShowFirstWinBanner(retryCount));
    co_yield Commands::WaitWhile([shown] { return shown.IsRunning(); });
}

CommandEnumerator PopupManager::ShowFirstWinBanner(int retryCount) {
    const QueueBlock block(queueBlockedUntil, bannerLimit);
    co_yield Commands::WaitForSeconds(firstWinDelay);
    co_yield Commands::WaitWhile([this] { return IsInTransition(); }, maxTransitionFrames);   // the curtain is still opening

    const auto isClicked = std::make_shared<bool>(false);
    StageBannerFirstWinsData data;
    data.retryCount = retryCount;
    data.clickAction = [isClicked] { *isClicked = true; };
    const Engine::Handle<PopupBase> banner = GetPu<PopupStageBannerFirstWins>();
    co_yield Load(banner, data);
    if (!Prepare(*banner, data, OpenFlags::None)) co_return;
    {
        const CommandLibrary::Token hold = opening.Hold();
        co_yield Push(banner);
    }
    const double end = Engine::Clock::GetTime() + firstWinDuration;
    co_yield Commands::WaitWhile([=] { return !*isClicked && Engine::Clock::GetTime() < end; });
    co_yield CloseBanner(banner);
}

// Closes the banner. If other popups cover the banner, waits until these popups are closed.
CommandEnumerator PopupManager::CloseBanner(Engine::Handle<PopupBase> banner) {
    co_yield Commands::WaitWhile([this, banner] { return IsOpen(*banner) && GetCurrentPopup() != banner; });
    const CommandLibrary::Token hold = closing.Hold();
    if (IsOpen(*banner)) co_yield Pop();
    co_yield Commands::WaitWhile([banner] { return banner->GetObject().IsActive(); });
}

}  // namespace Corvex::Popup
