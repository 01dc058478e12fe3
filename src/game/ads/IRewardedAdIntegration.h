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
    // A button that offers one is seen, or was pressed: only reported.
    virtual void OnAdButtonReady(AdPlacement placement, RewardedVideoType rewardType) = 0;
    virtual void OnAdButtonClicked(AdPlacement placement, RewardedVideoType rewardType) = 0;
};

class IRewardedAdIntegrationExtensions {
public:
    // One of the two is called, and then the wait is over.
    static Engine::Until ShowAdAndWait(IRewardedAdIntegration& rewardedAd, const std::string& placement,
                                       std::function<void()> onRewarded, std::function<void()> onNotRewarded);
};

}  // namespace Ads
}  // namespace Corvex
