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
    Present(std::make_shared<Showing>(placement, std::move(callback)));
}

// Shows the ad. Blocks the screen first, because it takes a moment until the ad covers it.
template <class Interface>
void FullScreenAdIntegration<Interface>::Present(const Shown& shown) {
    showing = shown;
    shown->screen = Zuzivaz::DragDetector::SetActiveBlock(Popup::UiBlocker::PartnerScreen);
    if (!PopupManager::IsNull()) shown->spinner = PopupManager::GetInstance().ShowSpinner();
    Fire(&AnalyticsHub::FireAdShowAttempt, MakeRecord());
    shown->timeOut = provider.StartRoutine(WaitForOpening(shown));
    this->showingAdChanged(true);

    IAd& ad = *GetAd();
    ad.opened = OnMainThread([this, shown] { OnOpened(shown); });
    ad.rewarded = OnMainThread([this, shown] { OnRewarded(shown); });
    ad.closed = OnMainThread([this, shown] { OnClosed(shown); });
    ad.failedToShow = OnMainThread([this, shown](const std::string& error) {
        Log("FailedToShow", error);
        End(shown, notShown, &AnalyticsHub::FireAdFailedToShow, error);
    });
    if (!Engine::Guard([&] { ad.Show(); }, "while showing an ad")) {
        End(shown, AdResult::NotLoaded, &AnalyticsHub::FireAdFailedToShow, "an error");
    }
}

template <class Interface>
void FullScreenAdIntegration<Interface>::OnOpened(const Shown& shown) {
    if (showing != shown) return;
    Log("Opening");
    shown->spinner = nullptr;
    shown->silence = SilenceGame();
    shown->timeOut.Stop();
    shown->timeOut = provider.StartRoutine(WaitForClosing(shown));
    Fire(&AnalyticsHub::FireAdOpening, MakeRecord());
}

template <class Interface>
void FullScreenAdIntegration<Interface>::OnRewarded(const Shown& shown) {
    if (showing != shown || std::exchange(shown->isRewarded, true)) return;
    Log("Rewarded");
    if constexpr (requires { AdResult::Rewarded; }) {
        if (shown->callback) shown->callback(AdResult::Rewarded);
    }
    Fire(&AnalyticsHub::FireAdRewarded, MakeRecord());
}

template <class Interface>
void FullScreenAdIntegration<Interface>::OnClosed(const Shown& shown) {
    if (showing != shown) return;
    Log("Closed");
    shown->timeOut.Stop();
    DataFramework::Get<AdTimeOutHelper>()->Deactivate(shown.get());
    provider.StartRoutine(WaitForReward(shown));
}

template <class Interface>
Engine::Routine FullScreenAdIntegration<Interface>::WaitForReward(Shown shown) {
    if constexpr (requires { AdResult::Rewarded; }) {
        for (int frame = 0; frame < MaxDestroyFrameDelay && !shown->isRewarded; ++frame) co_await Engine::NextFrame{};
    }
    End(shown, AdResult::Closed, &AnalyticsHub::FireAdClosed);
    co_return;
}

template <class Interface>
Engine::Routine FullScreenAdIntegration<Interface>::WaitForOpening(Shown shown) {
    co_await Engine::RealSeconds{openingTimeout};
    End(shown, AdResult::TimedOut, &AnalyticsHub::FireAdOpeningTimedOut);
}

// Waits until the player taps AdTimeOutHelper's button. It is behind the ad, so they can only tap it if the ad has disappeared.
template <class Interface>
Engine::Routine FullScreenAdIntegration<Interface>::WaitForClosing(Shown shown) {
    co_await Engine::RealSeconds{secondsUntilTimeOut};
    const auto helper = DataFramework::Get<AdTimeOutHelper>();
    helper->StartListeningForTimeOut(shown.get());
    co_await Engine::Until{[helper, ad = shown.get()] { return !helper || helper->TimeOutReached(ad); }};
    End(shown, AdResult::TimedOut, &AnalyticsHub::FireAdClosedTimedOut);
}

// Ends an ad. Starts to load the next ad before calling the callback.
template <class Interface>
void FullScreenAdIntegration<Interface>::End(const Shown& shown, AdResult result, FireRecord fire, const std::string& error) {
    if (showing != shown) return;
    AnalyticsAdData record = MakeRecord();
    if (!error.empty()) record.SetMessage(error);
    shown->timeOut.Stop();
    DataFramework::Get<AdTimeOutHelper>()->Deactivate(shown.get());
    shown->screen = shown->spinner = shown->silence = nullptr;
    showing = nullptr;
    DropAd();
    Load();
    this->showingAdChanged(false);
    if (shown->callback) shown->callback(result);
    Fire(fire, std::move(record));
}

template <class Interface>
void FullScreenAdIntegration<Interface>::DestroyLoadedAds() {
    if (!showing) DropAd();
}

template class FullScreenAdIntegration<IInterstitialAdIntegration>;
template class FullScreenAdIntegration<IRewardedAdIntegration>;

}  // namespace Corvex::Ads::AdMob
