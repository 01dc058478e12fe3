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

// Delays all requested popups while a banner is visible, but not longer than the given time.
class QueueBlock {
public:
    QueueBlock(double& until, double maxSeconds) : until(until) { until = Engine::Clock::GetUnscaledTime() + maxSeconds; }
    ~QueueBlock() { until = 0; }
    QueueBlock(const QueueBlock&) = delete;

private:
    double& until;
};

}  // namespace

// Opens the popup that explains a screen, for example the level or the club.
void PopupManager::ShowHelpPopup(HelpPuType helpPuType) {
    FTUEManager::GetInstance()->StepFTUE(FTUEGameState::Interaction);   // reports the tap to a running tutorial
    HelpPuData data(helpPuType);
    data.spinner = ShowSpinner();   // visible until the popup has loaded
    ShowPopupWithoutWaiting<PopupHelp>(std::move(data));
}

PopupBase& PopupManager::ShowErrorPopup(ErrorType errorType) {
    MessageData data;
    data.errorType = errorType;
    return ShowPopup<PopupMessage>(OpenFlags::None, data);
}

PopupBase& PopupManager::ShowServerUnreachable(ErrorCodes errorCode) {
    return ShowServerUnreachable(ComposedErrorCode(errorCode));
}

PopupBase& PopupManager::ShowServerUnreachable(const ComposedErrorCode& errorCode) {
    return ShowPopup<PopupErrorCode>(OpenFlags::None, PopupErrorCodeData(errorCode));
}

// Shows the popups that the configuration's calendar has for an occasion, for example after the player has closed the shop.
// How the last level has ended makes no difference.
CommandEnumerator PopupManager::ShowAutoPopups(Placements occasion, std::optional<LevelEndgameState> /*unused*/,
                                               Action afterAction) {
    const auto autoPopups = GetConfiguration().autoPopups;   // a copy, because a new configuration can arrive meanwhile
    for (const AutoPopup& autoPopup : autoPopups) co_yield ShowAutoPopup(autoPopup, occasion);
    if (afterAction) afterAction();
}

// Opens the popup, unless it isn't meant for this occasion, isn't due yet, or a tutorial is running.
CommandEnumerator PopupManager::ShowAutoPopup(AutoPopup autoPopup, Placements occasion) {
    const Engine::Handle<PopupBase> popup = GetAutoPopup(autoPopup.id);
    if (!popup) co_return;
    // Remembers when the player has seen this popup.
    AutoPopupSetting& setting = GetPlayer().GetSettings().GetAutoPopups().GetState(autoPopup);
    const bool isTutorialRunning = FTUEManager::GetInstance()->IsRunning();
    if (!autoPopup.IsValidPlacement(occasion) || !setting.CheckIfDue(autoPopup) || isTutorialRunning) {
        popup->ReturnToPool();   // GetAutoPopup() has taken the popup from the pool
        co_return;
    }
    Zuzivaz::PopupDataBase data;
    data.onSeen = [&setting, autoPopup] { setting.StartCooldown(autoPopup); };
    co_yield ShowPopupAndWait(popup, data);
}

void PopupManager::ShowStageBanner(const std::string& text, bool) { Run(ShowBanner(text)); }

// Shows a short text across the board for a moment, for example while the tiles are shuffled.
CommandEnumerator PopupManager::ShowBanner(std::string text) {
    const Engine::Handle<PopupBase> banner = TakePopup<PopupStageBanner>();
    if (!Prepare(*banner, StageBannerData(std::move(text)), OpenFlags::None)) co_return;
    const QueueBlock otherPopupsWait(queueBlockedUntil, bannerLimit);   // until this function ends, or for 5 seconds at most
    {
        const CommandLibrary::Token openingToken = opening.Hold();   // IsOpening() is true until Push() has ended
        co_yield Push(banner);
    }
    co_yield Commands::WaitForSeconds(bannerDuration);
    co_yield CloseBanner(banner);
}

// Runs on PopupManager, so that the banner closes even if the level is destroyed before.
CommandEnumerator PopupManager::ShowStageBannerFirstWin(int retryCount) {
    const auto shown = Run(ShowFirstWinBanner(retryCount));
    co_yield Commands::WaitWhile([shown] { return shown.IsRunning(); });
}

// Shows at the start of a level how much its first win is worth in the tournament of first wins. The banner closes after two
// seconds, or when the player taps on it.
CommandEnumerator PopupManager::ShowFirstWinBanner(int retryCount) {
    const QueueBlock otherPopupsWait(queueBlockedUntil, bannerLimit);   // until this function ends, or for 5 seconds at most
    co_yield Commands::WaitForSeconds(firstWinDelay);
    // The picture of bushes that has covered the screen while the level was loading may still be moving away.
    co_yield Commands::WaitWhile([this] { return IsInTransition(); }, maxTransitionFrames);

    const auto isTapped = std::make_shared<bool>(false);
    StageBannerFirstWinsData data;
    data.retryCount = retryCount;   // how often the player has lost this level
    data.clickAction = [isTapped] { *isTapped = true; };
    const Engine::Handle<PopupBase> banner = TakePopup<PopupStageBannerFirstWins>();
    co_yield Load(banner, data);
    if (!Prepare(*banner, data, OpenFlags::None)) co_return;
    {
        const CommandLibrary::Token openingToken = opening.Hold();   // IsOpening() is true until Push() has ended
        co_yield Push(banner);
    }
    const double end = Engine::Clock::GetTime() + firstWinDuration;
    co_yield Commands::WaitWhile([=] { return !*isTapped && Engine::Clock::GetTime() < end; });
    co_yield CloseBanner(banner);
}

// Closes the banner. If other popups cover the banner, waits until these popups are closed.
CommandEnumerator PopupManager::CloseBanner(Engine::Handle<PopupBase> banner) {
    co_yield Commands::WaitWhile([this, banner] { return IsOpen(*banner) && GetCurrentPopup() != banner; });
    const CommandLibrary::Token closingToken = closing.Hold();   // IsClosing() is true until the banner is gone
    if (IsOpen(*banner)) co_yield Pop();
    co_yield Commands::WaitWhile([banner] { return banner->GetObject().IsActive(); });
}

}  // namespace Corvex::Popup
