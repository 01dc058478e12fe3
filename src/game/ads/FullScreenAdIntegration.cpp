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

// Blocks the screen before it shows the ad, because it takes a moment until the ad covers the game. The ad reports later what the
// player does, but it may also fail to answer: that is why there is a timeout.
template <class Interface>
void FullScreenAdIntegration<Interface>::Present(const ShowPtr& show) {
    currentShow = show;
    show->screenLock = Zuzivaz::DragDetector::SetActiveBlock(Popup::UiBlocker::PartnerScreen);
    if (!PopupManager::IsNull()) show->spinner = PopupManager::GetInstance().ShowSpinner();
    Fire(&AnalyticsHub::FireAdShowAttempt, MakeRecord());
    show->watchdog = provider.StartRoutine(WaitForOpening(show));
    this->showingAdChanged(true);

    IAd& ad = *GetAd();
    ad.opened = OnMainThread([this, show] { OnOpened(show); });
    ad.rewarded = OnMainThread([this, show] { OnRewarded(show); });
    ad.closed = OnMainThread([this, show] { OnClosed(show); });
    ad.failedToShow = OnMainThread([this, show](const std::string& error) {
        Log("FailedToShow", error);
        End(show, failureResult, &AnalyticsHub::FireAdFailedToShow, error);   // each type of ad has its own result for this
    });
    const bool hasThrown = !Engine::Guard([&] { ad.Show(); }, "while showing an ad");
    if (hasThrown) End(show, AdResult::NotLoaded, &AnalyticsHub::FireAdFailedToShow, "an error");
}

// Called when the ad covers the screen.
template <class Interface>
void FullScreenAdIntegration<Interface>::OnOpened(const ShowPtr& show) {
    if (show != currentShow) return;   // this ad is already over
    Log("Opening");
    show->spinner = nullptr;
    show->silence = SilenceGame();
    show->watchdog.Stop();
    show->watchdog = provider.StartRoutine(WaitForClosing(show));
    Fire(&AnalyticsHub::FireAdOpening, MakeRecord());
}

// Called when the player has seen enough of the video to get the reward. The video may still be open.
template <class Interface>
void FullScreenAdIntegration<Interface>::OnRewarded(const ShowPtr& show) {
    if (show != currentShow || show->isRewarded) return;   // this ad is already over, or reports the reward twice
    show->isRewarded = true;
    Log("Rewarded");
    // This function is only called for videos. But it must also compile for other ads, which have no AdResult::Rewarded.
    if constexpr (hasReward) {
        if (show->callback) show->callback(AdResult::Rewarded);
    }
    Fire(&AnalyticsHub::FireAdRewarded, MakeRecord());
}

// Called when the player has closed the ad.
template <class Interface>
void FullScreenAdIntegration<Interface>::OnClosed(const ShowPtr& show) {
    if (show != currentShow) return;   // this ad is already over
    Log("Closed");
    show->watchdog.Stop();
    DataFramework::Get<AdTimeOutHelper>()->Deactivate(show.get());   // removes the button that ends an ad without an answer
    provider.StartRoutine(WaitForReward(show));   // ad networks may report the reward some frames after the end of a video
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

// Ends an ad that has disappeared without reporting that it was closed. AdTimeOutHelper puts a button behind the ad for that, so
// the player can only tap it if the ad has disappeared. If the ad does report it, OnClosed() stops this routine.
template <class Interface>
Engine::Routine FullScreenAdIntegration<Interface>::WaitForClosing(ShowPtr show) {
    co_await Engine::RealSeconds{secondsUntilTimeOut};
    const auto helper = DataFramework::Get<AdTimeOutHelper>();
    helper->StartListeningForTimeOut(show.get());
    co_await Engine::Until{[helper, ad = show.get()] { return !helper || helper->TimeOutReached(ad); }};
    End(show, AdResult::TimedOut, &AnalyticsHub::FireAdClosedTimedOut);
}

// Ends an ad, whatever the reason, gives the screen back to the game, and starts to load the next ad.
template <class Interface>
void FullScreenAdIntegration<Interface>::End(const ShowPtr& show, AdResult result, FireRecord fire, const std::string& error) {
    if (show != currentShow) return;   // this ad is already over
    AnalyticsAdData record = MakeRecord();   // describes the ad, so it must be made before DropAd()
    if (!error.empty()) record.SetMessage(error);
    show->watchdog.Stop();
    DataFramework::Get<AdTimeOutHelper>()->Deactivate(show.get());   // removes the button that ends an ad without an answer
    show->screenLock = show->spinner = show->silence = nullptr;
    currentShow = nullptr;
    DropAd();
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
