#include "game/ads/buttons/RewardedAdButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

using enum RewardedAdLaodingState;

REGISTER_COMPONENT(RewardedAdButton)

void RewardedAdButton::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, adLoadingSpinner, adLoadedIndicator, adNotReachableIndicator);
}

// Shows a video for which the player gets a reward. `grant` is called when they have earned it. At the end of the video, `finished`
// is called, or `failed` if the video couldn't be shown.
void RewardedAdButton::StartAd(RewardedVideoType rewardedVideoType, std::function<void()> grant,
                               std::function<void(bool isRewarded)> finished, std::function<void()> failed) {
    if (IsShowingAd()) return;
    onRewarded = std::move(grant);
    onAdFinished = std::move(finished);
    onAdError = std::move(failed);
    RewardedAdLoadingBehaviour::StartAd(rewardedVideoType);
}

void RewardedAdButton::OnRewarded() {
    if (const auto grant = std::exchange(onRewarded, {})) grant();
}

void RewardedAdButton::OnAdFinished(bool rewarded) {
    const auto callback = std::exchange(onAdFinished, {});
    ClearListeners();
    if (callback) callback(rewarded);
}

// Called if the video can't be shown. If StartAd() got no callback for that, the base class shows an error message.
void RewardedAdButton::OnAdError() {
    const auto callback = std::exchange(onAdError, {});
    ClearListeners();
    if (callback) return callback();
    RewardedAdLoadingBehaviour::OnAdError();
}

// Shows on the button whether a video is available. Called every second, even if nothing has changed.
void RewardedAdButton::HandleLoadingChange(RewardedAdLaodingState state) {
    if (state == adLoadingState) return;
    adLoadingState = state;
    const auto show = [](const auto& indicator, bool isShown) {
        if (indicator) indicator->SetActive(isShown);
    };
    show(adLoadingSpinner, state == Loading);
    show(adLoadedIndicator, state == Loaded);
    show(adNotReachableIndicator, state == NoInternet || state == NotAvailable);
    onStateChange();
}

}  // namespace Corvex
