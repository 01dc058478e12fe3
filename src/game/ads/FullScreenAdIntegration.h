#pragma once

#include "engine/scene/Routine.h"
#include "game/ads/AdLoader.h"
#include "game/ads/IAdIntegration.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex::Ads::AdMob {

// Ads that cover the screen. Each request has an ad of its own, and ends once: when that ad closes, fails to show, or
// stays silent for too long. What it tells after that changes nothing.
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
    void DestroyLoadedAds() override;   // but for the one that is seen, which ends by itself

private:
    static constexpr double longestOpening = 3;      // seconds
    static constexpr double secondsUntilTimeOut = 2; // that the player can choose
    static constexpr int MaxDestroyFrameDelay = 30;  // for a reward that comes after the end

    struct Showing {
        std::string placement;
        Callback callback;
        bool isRewarded = false;
        Engine::RunningRoutine timeOut;
        CommandLibrary::Token screen;    // nothing else begins there from now on
        CommandLibrary::Token spinner;   // until it opens
        CommandLibrary::Token silence;   // from then on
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
