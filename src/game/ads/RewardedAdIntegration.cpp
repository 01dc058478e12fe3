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

// Shows a video for which the player gets a reward. Routines can wait for its end, with `co_await ShowAdAndWait(…)`. At the end,
// calls `onRewarded` if the player has earned the reward, or else `onNotRewarded`.
Engine::Until IRewardedAdIntegrationExtensions::ShowAdAndWait(IRewardedAdIntegration& rewardedAd,
                                                              const std::string& placement,
                                                              std::function<void()> onRewarded,
                                                              std::function<void()> onNotRewarded) {
    struct State {
        bool isRewarded = false, isOver = false;
    };
    const auto state = std::make_shared<State>();
    rewardedAd.ShowAd(placement, [=](RewardedResult result) {
        // This is called twice if the player earns the reward: first with `Rewarded`, and then at the end of the video.
        if (result == RewardedResult::Rewarded) {
            state->isRewarded = true;
            return;
        }
        if (state->isOver) return;
        state->isOver = true;
        // If the video never opens, or disappears by itself, it has timed out. The player gets the reward then, too.
        const bool getsReward = state->isRewarded || result == RewardedResult::TimedOut;
        const auto& callback = getsReward ? onRewarded : onNotRewarded;
        if (callback) callback();
    });
    return {[state] { return state->isOver; }};
}

}  // namespace Corvex::Ads
