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

    // `failureResult` is the result of an ad that fails to show.
    FullScreenAdIntegration(AdProvider& provider, AdType type, AdResult failureResult)
        : AdLoader(provider, type), failureResult(failureResult) {}

    bool AllowShow() const override { return MayShow(); }
    bool IsLoading() const override { return IsBusy(); }
    bool IsLoaded() const override { return GetAd() != nullptr; }
    bool IsShowingAd() const override { return currentShow != nullptr; }

    void ShowAd(const std::string& placement, Callback callback) override;
    void LoadAd() override { Load(); }
    void DestroyLoadedAds() override;   // doesn't destroy a visible ad, which ends by itself

private:
    static constexpr bool hasReward = requires { AdResult::Rewarded; };   // only rewarded videos have this result
    static constexpr double openingTimeout = 3;                           // in seconds
    // An ad must be open for this many seconds before the player can leave it with AdTimeOutHelper's button.
    static constexpr double secondsUntilTimeOut = 2;
    static constexpr int maxFramesUntilReward = 30;   // how long to wait for a late reward after the ad has closed

    // One ad that is being shown, from ShowAd() until End().
    struct Show {
        std::string placement;
        Callback callback;
        bool isRewarded = false;
        Engine::RunningRoutine watchdog;   // ends the ad if it doesn't report that it has opened or closed
        CommandLibrary::Token screenLock;   // blocks taps on the game
        CommandLibrary::Token spinner;      // shown until the ad has opened
        CommandLibrary::Token silence;      // mutes the game while the ad is open
    };
    using ShowPtr = std::shared_ptr<Show>;

    void Present(const ShowPtr& show);
    void OnOpened(const ShowPtr& show);
    void OnRewarded(const ShowPtr& show);
    void OnClosed(const ShowPtr& show);
    void StopWatching(const ShowPtr& show);
    void End(const ShowPtr& show, AdResult result, FireRecord fire, const std::string& error = {});
    Engine::Routine WaitForOpening(ShowPtr show);
    Engine::Routine WaitForClosing(ShowPtr show);
    Engine::Routine WaitForReward(ShowPtr show);

    std::string GetPlacement() const override { return currentShow ? currentShow->placement : ""; }
    void OnLoaded() override { this->adLoaded(); }
    void OnMessage(const std::string& message) override { this->messageLogged(message); }

    const AdResult failureResult;
    ShowPtr currentShow;   // null if no ad of this type is open
};

}  // namespace Corvex::Ads::AdMob
