// The parts of PopupManager that open specific popups.
#include "engine/core/Clock.h"
#include "game/analytics/hub/ScreenObserver.h"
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
constexpr double maxPopupDelay = 5;   // maximum time in seconds for which a banner delays other popups

// As long as this object exists, requested popups wait, so that they don't cover a banner. But they wait for 5 seconds at most.
class DelayOfOtherPopups {
public:
    explicit DelayOfOtherPopups(double& end) : end(end) { end = Engine::Clock::GetUnscaledTime() + maxPopupDelay; }
    ~DelayOfOtherPopups() { end = 0; }
    DelayOfOtherPopups(const DelayOfOtherPopups&) = delete;

private:
    double& end;
};

CommandEnumerator Call(PopupManager::Action action) {
    action();
    co_return;
}

}  // namespace

// Called when the player taps a help button. Opens a popup that explains the current screen, for example the level or the club.
void PopupManager::ShowHelpPopup(HelpPuType helpPuType) {
    FTUEManager::GetInstance()->StepFTUE(FTUEGameState::Interaction);   // a running tutorial may wait for this tap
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

void PopupManager::ShowOutsideLevels(Action show) {
    const bool isInLevel = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene";
    // A popup can already cover the board. For example, players who have lost their last life can ask friends for one, and wait
    // in a popup for the answer.
    const bool isPlaying = (isInLevel || IsInTransition()) && IsClear();   // behind the curtain, a level may be about to start
    if (!isPlaying) return show();
    // Several requests may fail during a level. Because of the name, the player only sees the first message.
    EnqueueUiBlockingCommands(Call(std::move(show)), /*name=*/"LateMessage");
}

// Shows the popups that the configuration lists for this occasion, one after another, and then calls `afterAction`. Only used when
// the player has closed the shop. (Popups that open after a level are in another list: see AutoPopupManager.) The second parameter
// says how the last level has ended, but no popup depends on that yet.
CommandEnumerator PopupManager::ShowAutoPopups(Placements occasion, std::optional<LevelEndgameState> /*unused*/,
                                               Action afterAction) {
    const auto autoPopups = GetConfiguration().autoPopups;   // a copy, because a new configuration can arrive meanwhile
    for (const AutoPopup& autoPopup : autoPopups) co_yield ShowAutoPopup(autoPopup, occasion);
    if (afterAction) afterAction();
}

// Opens a popup from the list for ShowAutoPopups(), and ends when the player has closed it. The popup doesn't open each time: the
// configuration has a schedule for each of them.
CommandEnumerator PopupManager::ShowAutoPopup(AutoPopup autoPopup, Placements occasion) {
    const Engine::Handle<PopupBase> popup = GetAutoPopup(autoPopup.id);
    if (!popup) co_return;   // the configuration can contain popups that this version of the game doesn't know
    // Remembers when the player last saw this popup.
    AutoPopupSetting& setting = GetPlayer().GetSettings().GetAutoPopups().GetState(autoPopup);
    const bool isTutorialRunning = FTUEManager::GetInstance()->IsRunning();
    const bool canOpen = autoPopup.IsValidPlacement(occasion) && setting.CheckIfDue(autoPopup) && !isTutorialRunning;
    if (!canOpen) co_return popup->ReturnToPool();   // GetAutoPopup() has taken the popup from the pool
    Zuzivaz::PopupDataBase data;
    data.onSeen = [&setting, autoPopup] { setting.StartCooldown(autoPopup); };   // called when the player closes the popup
    co_yield ShowPopupAndWait(popup, data);
}

void PopupManager::ShowStageBanner(const std::string& text, bool) { Run(ShowBanner(text)); }

// Shows a short text across the board for a moment, for example while the tiles are shuffled.
CommandEnumerator PopupManager::ShowBanner(std::string text) {
    const Engine::Handle<PopupBase> banner = TakePopup<PopupStageBanner>();
    if (!Prepare(*banner, StageBannerData(std::move(text)), OpenFlags::None)) co_return;   // fills the banner with its text
    const DelayOfOtherPopups delay(queueBlockedUntil);   // no popup covers the banner until this function ends
    {
        const CommandLibrary::Token openingToken = opening.Hold();   // tells the rest of the game that something is opening
        co_yield Push(banner);                                       // moves the banner onto the screen
    }
    co_yield Commands::WaitForSeconds(bannerDuration);
    co_yield CloseBanner(banner);
}

// Runs on PopupManager, so that the banner closes even if the level is destroyed before.
CommandEnumerator PopupManager::ShowStageBannerFirstWin(int retryCount) {
    const auto shown = Run(ShowFirstWinBanner(retryCount));
    co_yield Commands::WaitWhile([shown] { return shown.IsRunning(); });
}

// In one of the tournaments, players get a snow globe when they win a level for the first time. The more often they have lost the
// level before (`retryCount`), the less the globe is worth. This banner shows the globe at the start of the level. It closes after
// two seconds, or when the player taps on it.
CommandEnumerator PopupManager::ShowFirstWinBanner(int retryCount) {
    const DelayOfOtherPopups delay(queueBlockedUntil);   // no popup covers the banner until this function ends
    co_yield Commands::WaitForSeconds(firstWinDelay);
    // Bushes have covered the screen while the level was loading. Wait until they have moved away.
    co_yield Commands::WaitWhile([this] { return IsInTransition(); }, maxTransitionFrames);

    const auto isTapped = std::make_shared<bool>(false);
    StageBannerFirstWinsData data;
    data.retryCount = retryCount;
    data.clickAction = [isTapped] { *isTapped = true; };
    const Engine::Handle<PopupBase> banner = TakePopup<PopupStageBannerFirstWins>();
    co_yield Load(banner, data);                               // loads the banner's pictures
    if (!Prepare(*banner, data, OpenFlags::None)) co_return;   // shows the data in the banner
    {
        const CommandLibrary::Token openingToken = opening.Hold();   // tells the rest of the game that something is opening
        co_yield Push(banner);                                       // moves the banner onto the screen
    }
    const double end = Engine::Clock::GetTime() + firstWinDuration;
    co_yield Commands::WaitWhile([=] { return !*isTapped && Engine::Clock::GetTime() < end; });
    co_yield CloseBanner(banner);
}

// Closes a banner, which is a popup that the player only sees for a moment. Pop() always closes the popup on top. So if another
// popup has opened in front of the banner, this function first waits until that popup is closed.
CommandEnumerator PopupManager::CloseBanner(Engine::Handle<PopupBase> banner) {
    co_yield Commands::WaitWhile([this, banner] { return IsOpen(*banner) && GetCurrentPopup() != banner; });
    const CommandLibrary::Token closingToken = closing.Hold();   // IsClosing() is true until the banner is gone
    if (IsOpen(*banner)) co_yield Pop();
    co_yield Commands::WaitWhile([banner] { return banner->GetObject().IsActive(); });
}

}  // namespace Corvex::Popup
