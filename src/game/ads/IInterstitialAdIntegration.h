#pragma once

#include "engine/scene/Routine.h"
#include "game/ads/IAdIntegration.h"

namespace Corvex::Ads {

enum class InterstitialResult { NotAllowed, NotLoaded, Closed, TimedOut, FailedToShow };

// Ads between two screens.
class IInterstitialAdIntegration : public IAdIntegration<InterstitialResult> {};

class IInterstitialAdIntegrationExtensions {
public:
    // `co_await ShowAdAndWait(ad, "LevelEnd");` goes on when the ad is over, or when there is none to show.
    static Engine::Until ShowAdAndWait(IInterstitialAdIntegration& interstitialAd, const std::string& placement) {
        const auto isOver = std::make_shared<bool>(false);
        interstitialAd.ShowAd(placement, [isOver](InterstitialResult) { *isOver = true; });
        return {[isOver] { return *isOver; }};
    }
};

}  // namespace Corvex::Ads
