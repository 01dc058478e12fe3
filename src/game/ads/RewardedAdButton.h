#pragma once

#include <functional>

#include "engine/scene/Component.h"
#include "game/words/RewardedVideoType.h"

namespace Corvex {

enum class AdPlacement { InGame = 3 };

// Offers a video and shows whether one is ready. Showing it is still to come: each ends at once, without a reward.
class RewardedAdButton : public Engine::Component {
public:
    void OnAdButtonReady(AdPlacement placement, RewardedVideoType rewardType) {}
    void OnAdButtonClicked(AdPlacement placement, RewardedVideoType rewardType) {}
    void StartAd(RewardedVideoType rewardedVideoType, std::function<void(bool isRewarded)> onAdFinished) { onAdFinished(false); }
};

}  // namespace Corvex
