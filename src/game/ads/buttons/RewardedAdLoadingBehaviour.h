#pragma once

#include "engine/scene/Component.h"
#include "game/ads/IRewardedAdIntegration.h"

namespace Corvex {

struct NetworkReachabilityChangedEventArgs;

enum class RewardedAdLaodingState { None, NoInternet, NotAvailable, Loading, Loaded };

// Base class for everything that offers a reward for watching a video. While the
// component is enabled, it checks if a video is available.
class RewardedAdLoadingBehaviour : public Engine::Component {
public:
    void ReportButtonShown(AdPlacement placement, RewardedVideoType rewardType);
    void ReportButtonClick(AdPlacement placement, RewardedVideoType rewardType);

    // True for a moment after each video. The buttons that offer the next one stay visible, but must ignore taps until it is ready.
    static bool IsLoadingAd();

protected:
    // Shows a video. Does nothing if a video is already opening, because the player may have tapped twice.
    void StartAd(RewardedVideoType rewardedVideoType);
    static bool IsShowingAd();

    virtual void OnAdError();                     // there was no video to show
    virtual void OnRewarded() {}                  // grant the reward here; the video may still be open
    virtual void OnAdFinished(bool rewarded) {}   // called after the video, even if this component has been disabled or destroyed
    virtual void HandleLoadingChange(RewardedAdLaodingState state) {}   // called every second, even if there is no change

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
