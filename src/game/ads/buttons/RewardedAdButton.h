#pragma once

#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"

namespace Corvex {

// A button that offers a reward for watching a video. It shows whether a video is available.
class RewardedAdButton : public RewardedAdLoadingBehaviour {
public:
    // Shows a video. `grant` is called as soon as the player has earned the reward, so that they
    // keep it even if they quit the game during the video. At the end, either `onAdFinished` or
    // `onAdError` is called. If `onAdError` is null, a popup shows the error.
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
