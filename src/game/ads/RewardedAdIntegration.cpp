#include "game/ads/RewardedAdIntegration.h"

namespace Corvex::Ads {
namespace AdMob {

void RewardedAdIntegration::ReportButtonShown(AdPlacement placement, RewardedVideoType rewardType) {
    Report(&AnalyticsHub::FireAdButtonReady, "ad_reward_eligible", placement, rewardType);
}

void RewardedAdIntegration::ReportButtonClick(AdPlacement placement, RewardedVideoType rewardType) {
    Report(&AnalyticsHub::FireAdButtonClicked, "ad_reward_clicked", placement, rewardType);
}

// Tells analytics that the player has seen or tapped a button that offers a video. Only counts if a video is loaded.
void RewardedAdIntegration::Report(FireRecord fire, const char* state, AdPlacement placement,
                                   RewardedVideoType rewardType) {
    if (!GetAd()) return;
    AnalyticsAdData record = MakeRecord();
    record.SetUIPlacement(Engine::ToName(placement) + '_' + Engine::ToName(rewardType)).SetUIState(state);
    Fire(fire, std::move(record));
}

}  // namespace AdMob

// For routines: `co_await ShowAdAndWait(…)` shows a video, and continues when it is over.
Engine::Until IRewardedAdIntegrationExtensions::ShowAdAndWait(IRewardedAdIntegration& rewardedAd,
                                                              const std::string& placement,
                                                              std::function<void()> onRewarded,
                                                              std::function<void()> onNotRewarded) {
    struct State {
        bool isRewarded = false, isOver = false;
    };
    const auto state = std::make_shared<State>();
    rewardedAd.ShowAd(placement, [=](RewardedResult result) {
        if (result == RewardedResult::Rewarded) {
            state->isRewarded = true;   // the video is still open, and reports another result at its end
            return;
        }
        if (state->isOver) return;
        state->isOver = true;
        const bool getsReward = state->isRewarded || result == RewardedResult::TimedOut;   // a broken video counts as watched
        if (const auto& callback = getsReward ? onRewarded : onNotRewarded) callback();
    });
    return {[state] { return state->isOver; }};
}

}  // namespace Corvex::Ads
