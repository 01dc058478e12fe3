#pragma once

#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"

namespace Corvex {

// Offers a video on any screen, and shows whether one is ready.
class RewardedAdButton : public RewardedAdLoadingBehaviour {
public:
    // `grant` is called as soon as the reward is earned, so that nobody loses it by closing the game instead of the ad. Then
    // one of the other two is called, once. Without the last a popup tells the error.
    void StartAd(RewardedVideoType rewardedVideoType, std::function<void()> grant,
                 std::function<void(bool isRewarded)> onAdFinished = {}, std::function<void()> onAdError = {});
    void ClearListeners() { onRewarded = {}, onAdFinished = {}, onAdError = {}; }

    RewardedAdLaodingState GetAdLoadingState() const { return adLoadingState; }
    Engine::Event<> onStateChange;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnAdError() override;
    void OnRewarded() override;
    void OnAdFinished(bool rewarded) override;
    void HandleLoadingChange(RewardedAdLaodingState state) override;

private:
    Engine::Handle<Engine::SceneObject> adLoadingSpinner, adLoadedIndicator, adNotReachableIndicator;
    RewardedAdLaodingState adLoadingState = RewardedAdLaodingState::None;
    std::function<void()> onRewarded;
    std::function<void(bool isRewarded)> onAdFinished;
    std::function<void()> onAdError;
};

}  // namespace Corvex
