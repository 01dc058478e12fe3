#pragma once

#include "engine/scene/Routine.h"
#include "game/ads/AdLoader.h"
#include "game/ads/IAdIntegration.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex::Ads::AdMob {

// Base class for ads that cover the whole screen. An ad can only be shown once. It is over when it has been closed, can't be
// shown, or doesn't answer in time. Anything that the ad reports after that is ignored.
template <class Interface>
class FullScreenAdIntegration : public AdLoader, public Interface {
public:
    using AdResult = typename Interface::Result;
    using Callback = typename Interface::Callback;

    FullScreenAdIntegration(AdProvider& provider, AdType type, AdResult notShown)
        : AdLoader(provider, type), notShown(notShown) {}

    bool AllowShow() const override { return MayShow(); }
    bool IsLoading() const override { return IsBusy(); }
    bool IsLoaded() const override { return GetAd() != nullptr; }
    bool IsShowingAd() const override { return showing != nullptr; }

    void ShowAd(const std::string& placement, Callback callback) override;
    void LoadAd() override { Load(); }
    void DestroyLoadedAds() override;   // doesn't destroy a visible ad, which ends by itself

private:
    static constexpr double openingTimeout = 3;     // in seconds
    // An ad must be open for this many seconds before the player can leave it with AdTimeOutHelper's button.
    static constexpr double secondsUntilTimeOut = 2;
    static constexpr int MaxDestroyFrameDelay = 30; // how many frames to wait for a late reward after the ad has closed

    struct Showing {
        std::string placement;
        Callback callback;
        bool isRewarded = false;
        Engine::RunningRoutine timeOut;
        CommandLibrary::Token screen;    // blocks everything else on the screen
        CommandLibrary::Token spinner;   // shown until the ad has opened
        CommandLibrary::Token silence;   // mutes the game while the ad is open
    };
    using Shown = std::shared_ptr<Showing>;

    void Present(const Shown& shown);
    void OnOpened(const Shown& shown);
    void OnRewarded(const Shown& shown);
    void OnClosed(const Shown& shown);
    void End(const Shown& shown, AdResult result, FireRecord fire, const std::string& error = {});
    Engine::Routine WaitForOpening(Shown shown);
    Engine::Routine WaitForClosing(Shown shown);
    Engine::Routine WaitForReward(Shown shown);

    std::string GetPlacement() const override { return showing ? showing->placement : ""; }
    void OnLoaded() override { this->adLoaded(); }
    void OnMessage(const std::string& message) override { this->messageLogged(message); }

    const AdResult notShown;   // the result of an ad that fails to show
    Shown showing;
};

}  // namespace Corvex::Ads::AdMob
