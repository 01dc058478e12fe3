#include "game/ads/RewardedAdIntegration.h"

namespace Corvex::Ads {
namespace AdMob {

void RewardedAdIntegration::OnAdButtonReady(AdPlacement placement, RewardedVideoType rewardType) {
    Report(&AnalyticsHub::FireAdButtonReady, "ad_reward_eligible", placement, rewardType);
}

void RewardedAdIntegration::OnAdButtonClicked(AdPlacement placement, RewardedVideoType rewardType) {
    Report(&AnalyticsHub::FireAdButtonClicked, "ad_reward_clicked", placement, rewardType);
}

void RewardedAdIntegration::Report(FireRecord fire, const char* state, AdPlacement placement,
                                   RewardedVideoType rewardType) {
    if (!GetAd()) return;
    AnalyticsAdData record = MakeRecord();
    record.SetUIPlacement(Engine::ToName(placement) + '_' + Engine::ToName(rewardType)).SetUIState(state);
    Fire(fire, std::move(record));
}

}  // namespace AdMob

Engine::Until IRewardedAdIntegrationExtensions::ShowAdAndWait(IRewardedAdIntegration& rewardedAd,
                                                              const std::string& placement,
                                                              std::function<void()> onRewarded,
                                                              std::function<void()> onNotRewarded) {
    struct State {
        bool isRewarded = false, isDone = false;
    };
    const auto state = std::make_shared<State>();
    rewardedAd.ShowAd(placement, [=](RewardedResult result) {
        if (result == RewardedResult::Rewarded || result == RewardedResult::TimedOut) state->isRewarded = true;
        if (result == RewardedResult::Rewarded || std::exchange(state->isDone, true)) return;
        if (const auto& act = state->isRewarded ? onRewarded : onNotRewarded) act();
    });
    return {[state] { return state->isDone; }};
}

}  // namespace Corvex::Ads
