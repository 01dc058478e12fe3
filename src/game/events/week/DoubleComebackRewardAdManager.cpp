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

void DoubleComebackRewardAdManager::HandleLoadingChange(RewardedAdLaodingState state) {
    const bool wasLocked = IsLocked();
    if (state != RewardedAdLaodingState::None) locked = state != RewardedAdLaodingState::Loaded;
    if (wasLocked && !IsLocked()) available();
}

void DoubleComebackRewardAdManager::StartAd(std::function<void()> onEarned, Finished onFinished, AnalyticsComebackData newRecord) {
    if (IsShowingAd()) return onFinished(false, false);
    OnAdButtonClicked(AdPlacement::MainMenu, RewardedVideoType::ComebackBonus);
    earned = std::move(onEarned);
    finished = std::move(onFinished);
    record = std::move(newRecord);
    RewardedAdLoadingBehaviour::StartAd(RewardedVideoType::ComebackBonus);
}

void DoubleComebackRewardAdManager::OnRewarded() {
    record.SetWatchedAd(true);
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireComebackClaimed(record);
    if (const auto action = std::exchange(earned, nullptr)) action();
}

void DoubleComebackRewardAdManager::Finish(bool success, bool rewarded) {
    if (const auto action = std::exchange(finished, nullptr)) action(success, rewarded);
}

}  // namespace Corvex::Zuzivaz
