#include "game/ads/FullScreenAdIntegration.h"

#include "game/ads/AdProvider.h"
#include "game/ads/AdTimeOutHelper.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/audio/Silence.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex::Ads::AdMob {

using Popup::PopupManager;

// Shows the loaded ad. If the player may see no ad now, or none is loaded, calls the callback at once instead.
template <class Interface>
void FullScreenAdIntegration<Interface>::ShowAd(const std::string& placement, Callback callback) {
    const auto refuse = [&](AdResult result) {
        if (callback) callback(result);
    };
    if (!MayShow() || provider.IsShowingFullscreenAd()) return refuse(AdResult::NotAllowed);
    if (!GetAd()) {
        Load();
        return refuse(AdResult::NotLoaded);
    }
    Present(std::make_shared<Show>(placement, std::move(callback)));
}

// Opens a loaded ad, which covers the whole screen. `show` keeps everything that belongs to this ad until it is over.
template <class Interface>
void FullScreenAdIntegration<Interface>::Present(const ShowPtr& show) {
    currentShow = show;
    // It takes a moment until the ad covers the game. The player must not tap anything meanwhile, and sees a spinner.
    show->screenLock = Zuzivaz::DragDetector::SetActiveBlock(Popup::UiBlocker::PartnerScreen);
    if (!PopupManager::IsNull()) show->spinner = PopupManager::GetInstance().ShowSpinner();
    Fire(&AnalyticsHub::FireAdShowAttempt, MakeRecord());
    show->watchdog = provider.StartRoutine(WaitForOpening(show));   // lets the game go on if the ad never opens
    this->showingAdChanged(true);

    // The ad reports with these callbacks what happens to it.
    IAd& ad = *GetAd();
    ad.opened = OnMainThread([this, show] { OnOpened(show); });
    ad.rewarded = OnMainThread([this, show] { OnRewarded(show); });
    ad.closed = OnMainThread([this, show] { OnClosed(show); });
    ad.failedToShow = OnMainThread([this, show](const std::string& error) {
        Log("FailedToShow", error);
        End(show, failureResult, &AnalyticsHub::FireAdFailedToShow, error);   // each type of ad has its own result for this
    });
    // The revenue may be reported when the next ad is already being loaded. So this describes the ad now.
    ad.paid = OnMainThread([this, record = MakeRecord()](const auto& value) { ReportRevenue(record, value); });
    const bool hasThrown = !Engine::Guard([&] { ad.Show(); }, "while showing an ad");
    if (hasThrown) End(show, AdResult::NotLoaded, &AnalyticsHub::FireAdFailedToShow, "an error");
}

// Called when the ad has opened, and covers the screen.
template <class Interface>
void FullScreenAdIntegration<Interface>::OnOpened(const ShowPtr& show) {
    if (show != currentShow) return;   // the ad has opened too late, and the game has gone on without it
    Log("Opening");
    show->spinner = nullptr;           // hides the spinner
    show->silence = SilenceGame();     // until the ad is over
    // Until now, the watchdog would have ended an ad that doesn't open. From now on, it ends an ad that disappears by itself.
    show->watchdog.Stop();
    show->watchdog = provider.StartRoutine(WaitForClosing(show));
    Fire(&AnalyticsHub::FireAdOpening, MakeRecord());
}

// Called when the player has seen enough of a video to get the reward for it. The video may still be open. The caller of ShowAd()
// grants the reward.
template <class Interface>
void FullScreenAdIntegration<Interface>::OnRewarded(const ShowPtr& show) {
    const bool isOver = show != currentShow;
    if (isOver || show->isRewarded) return;   // some videos may report the reward twice
    show->isRewarded = true;
    Log("Rewarded");
    if constexpr (hasReward) {   // false for ads that aren't videos. They have no AdResult::Rewarded, and never get here.
        if (show->callback) show->callback(AdResult::Rewarded);
    }
    Fire(&AnalyticsHub::FireAdRewarded, MakeRecord());
}

// Called when the player has closed the ad. If it was a video, its reward may be reported a little later. So the game waits some
// frames for the reward before it goes on.
template <class Interface>
void FullScreenAdIntegration<Interface>::OnClosed(const ShowPtr& show) {
    if (show != currentShow) return;   // the game has already gone on without this ad
    Log("Closed");
    StopWatching(show);   // ends the timeout
    provider.StartRoutine(WaitForReward(show));
}

// An ad may disappear without telling the game that it was closed. While an ad is open, a routine and a button make sure that the
// player can continue then. This function ends both.
template <class Interface>
void FullScreenAdIntegration<Interface>::StopWatching(const ShowPtr& show) {
    show->watchdog.Stop();
    DataFramework::Get<AdTimeOutHelper>()->Deactivate(show.get());   // removes the button
}

// Ends an ad that was closed. The reward for a video may arrive later than that, so this function waits for it for some frames.
template <class Interface>
Engine::Routine FullScreenAdIntegration<Interface>::WaitForReward(ShowPtr show) {
    if constexpr (hasReward) {
        for (int frame = 0; frame < maxFramesUntilReward && !show->isRewarded; ++frame) co_await Engine::NextFrame{};
    }
    End(show, AdResult::Closed, &AnalyticsHub::FireAdClosed);
    co_return;   // makes this function a coroutine even if there is no reward to wait for
}

template <class Interface>
Engine::Routine FullScreenAdIntegration<Interface>::WaitForOpening(ShowPtr show) {
    co_await Engine::RealSeconds{openingTimeout};
    End(show, AdResult::TimedOut, &AnalyticsHub::FireAdOpeningTimedOut);
}

// Runs while an ad is open. Helps the player if the ad disappears without telling the game that it was closed. For that, there is a
// button behind the ad, which the player can only tap when the ad has disappeared. If the ad is closed as usual, OnClosed() stops
// this routine.
template <class Interface>
Engine::Routine FullScreenAdIntegration<Interface>::WaitForClosing(ShowPtr show) {
    co_await Engine::RealSeconds{secondsUntilTimeOut};
    const auto buttonBehindAd = DataFramework::Get<AdTimeOutHelper>();
    buttonBehindAd->StartListeningForTimeOut(show.get());
    co_await Engine::Until{[buttonBehindAd, ad = show.get()] {
        const bool isGameQuitting = !buttonBehindAd;
        return isGameQuitting || buttonBehindAd->TimeOutReached(ad);   // true if the player has tapped the button
    }};
    End(show, AdResult::TimedOut, &AnalyticsHub::FireAdClosedTimedOut);
}

// Called when an ad is over, because the player has closed it, or because something went wrong. Lets the game go on, tells the
// caller of ShowAd() about the result, and loads the next ad. `fire` is the analytics event for this result.
template <class Interface>
void FullScreenAdIntegration<Interface>::End(const ShowPtr& show, AdResult result, FireRecord fire, const std::string& error) {
    if (show != currentShow) return;         // the ad has already ended in another way
    AnalyticsAdData record = MakeRecord();   // describes the ad, so it must be made before DropAd()
    if (!error.empty()) record.SetMessage(error);
    StopWatching(show);   // ends the timeout, which helps the player if an ad disappears without a report
    show->screenLock = show->spinner = show->silence = nullptr;   // the player can tap the game again, and hear it
    currentShow = nullptr;
    DropAd();   // it can only be shown once
    Load();
    this->showingAdChanged(false);
    if (show->callback) show->callback(result);
    Fire(fire, std::move(record));
}

template <class Interface>
void FullScreenAdIntegration<Interface>::DestroyLoadedAds() {
    if (!currentShow) DropAd();
}

template class FullScreenAdIntegration<IInterstitialAdIntegration>;
template class FullScreenAdIntegration<IRewardedAdIntegration>;

}  // namespace Corvex::Ads::AdMob
