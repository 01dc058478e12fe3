#include "game/events/week/DoubleComebackRewardAdManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(DoubleComebackRewardAdManager)

bool DoubleComebackRewardAdManager::IsPossible() {
    return DataFramework::Get<GameConfigBehaviour>()->GetAdsConfiguration().IsFreeGoldAllowed();
}

void DoubleComebackRewardAdManager::OnEnable() {
    locked = true;
    RewardedAdLoadingBehaviour::OnEnable();
}

// Notices when a video becomes available. The button that offers it only appears then.
void DoubleComebackRewardAdManager::HandleLoadingChange(RewardedAdLaodingState state) {
    const bool wasLocked = IsLocked();   // locked: no video is available
    if (state != RewardedAdLaodingState::None) locked = state != RewardedAdLaodingState::Loaded;
    if (wasLocked && !IsLocked()) available();
}

// Shows the video, and reports the attempt to analytics. If a video is already open, this attempt fails at once.
void DoubleComebackRewardAdManager::StartAd(std::function<void()> onEarned, Finished onFinished, AnalyticsComebackData newRecord) {
    if (IsShowingAd()) return onFinished(/*wasShown=*/false, /*isRewarded=*/false);
    ReportButtonClick(AdPlacement::MainMenu, RewardedVideoType::ComebackBonus);
    earned = std::move(onEarned);
    finished = std::move(onFinished);
    record = std::move(newRecord);
    RewardedAdLoadingBehaviour::StartAd(RewardedVideoType::ComebackBonus);
}

// Called when the player has watched enough of the video. They now get today's gift together with the reward for the video. So this
// also tells analytics that they have claimed the gift.
void DoubleComebackRewardAdManager::OnRewarded() {
    record.SetWatchedAd(true);
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireComebackClaimed(record);
    const auto onEarned = std::exchange(earned, nullptr);   // grants the gift; only call it once
    if (onEarned) onEarned();
}

void DoubleComebackRewardAdManager::ReportResult(bool wasShown, bool isRewarded) {
    const auto onFinished = std::exchange(finished, nullptr);   // only call it once
    if (onFinished) onFinished(wasShown, isRewarded);
}

}  // namespace Corvex::Zuzivaz
