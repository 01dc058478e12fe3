#pragma once

#include "engine/scene/Component.h"
#include "game/ads/IRewardedAdIntegration.h"

namespace Corvex {

struct NetworkReachabilityChangedEventArgs;

enum class RewardedAdLaodingState { None, NoInternet, NotAvailable, Loading, Loaded };

// What every offer of a reward for a video has in common: it knows whether one is ready, as long as it is enabled, and
// tells how each ended that it started.
class RewardedAdLoadingBehaviour : public Engine::Component {
public:
    void OnAdButtonReady(AdPlacement placement, RewardedVideoType rewardType);
    void OnAdButtonClicked(AdPlacement placement, RewardedVideoType rewardType);

protected:
    // Nothing happens while another video is on its way: a tap may come before it covers the screen.
    void StartAd(RewardedVideoType rewardedVideoType);
    static bool IsShowingAd();

    virtual void OnAdError();                      // there is none to show
    virtual void OnRewarded() {}                   // it is earned, though the ad may still be seen: grant it here
    virtual void OnAdFinished(bool rewarded) {}    // also if this was closed or destroyed meanwhile
    virtual void HandleLoadingChange(RewardedAdLaodingState state) {}   // each second, whether it changed or not

    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Routine Poll();
    RewardedAdLaodingState GetState() const;
    void OnAdLoaded() { HandleLoadingChange(RewardedAdLaodingState::Loaded); }
    void OnNetworkReachabilityChanged(const NetworkReachabilityChangedEventArgs& args);

    bool networkIsReachable = false;
    Engine::RunningRoutine poll;
};

}  // namespace Corvex
