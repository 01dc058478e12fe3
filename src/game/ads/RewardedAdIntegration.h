#pragma once

#include "game/ads/FullScreenAdIntegration.h"
#include "game/ads/IRewardedAdIntegration.h"

namespace Corvex::Ads::AdMob {

class RewardedAdIntegration : public FullScreenAdIntegration<IRewardedAdIntegration> {
public:
    explicit RewardedAdIntegration(AdProvider& provider)
        : FullScreenAdIntegration(provider, AdType::RewardedVideo, RewardedResult::NotShown) {}

    void ReportButtonShown(AdPlacement placement, RewardedVideoType rewardType) override;
    void ReportButtonClick(AdPlacement placement, RewardedVideoType rewardType) override;

private:
    void Report(FireRecord fire, const char* state, AdPlacement placement, RewardedVideoType rewardType);
};

}  // namespace Corvex::Ads::AdMob
