#include "game/ads/buttons/RewardedAdButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

using enum RewardedAdLaodingState;

REGISTER_COMPONENT(RewardedAdButton)

void RewardedAdButton::Describe(Engine::Fields& fields) {
    AUTHORED(fields, adLoadingSpinner, adLoadedIndicator, adNotReachableIndicator);
}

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
    const auto tell = std::exchange(onAdFinished, {});
    ClearListeners();
    if (tell) tell(rewarded);
}

void RewardedAdButton::OnAdError() {
    const auto tell = std::exchange(onAdError, {});
    ClearListeners();
    if (tell) return tell();
    RewardedAdLoadingBehaviour::OnAdError();
}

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
