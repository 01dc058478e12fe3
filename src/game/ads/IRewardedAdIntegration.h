#pragma once

#include "engine/scene/Routine.h"
#include "game/ads/IAdIntegration.h"
#include "game/words/RewardedVideoType.h"

namespace Corvex {

enum class AdPlacement { None, MainMenu, Shop, InGame };

namespace Ads {

enum class RewardedResult { NotAllowed, NotLoaded, NotShown, Rewarded, Closed, TimedOut };

// Videos that the player watches for a reward.
class IRewardedAdIntegration : public IAdIntegration<RewardedResult> {
public:
    // These functions are only for analytics. They report that a button for a
    // video is visible, and that the player has tapped it.
    virtual void ReportButtonShown(AdPlacement placement, RewardedVideoType rewardType) = 0;
    virtual void ReportButtonClick(AdPlacement placement, RewardedVideoType rewardType) = 0;
};

class IRewardedAdIntegrationExtensions {
public:
    // Shows an ad and waits until it is over. At the end, calls either onRewarded or onNotRewarded.
    static Engine::Until ShowAdAndWait(IRewardedAdIntegration& rewardedAd, const std::string& placement,
                                       std::function<void()> onRewarded, std::function<void()> onNotRewarded);
};

}  // namespace Ads
}  // namespace Corvex
