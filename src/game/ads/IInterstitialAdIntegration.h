#pragma once

#include "engine/scene/Routine.h"
#include "game/ads/IAdIntegration.h"

namespace Corvex::Ads {

enum class InterstitialResult { NotAllowed, NotLoaded, Closed, TimedOut, FailedToShow };

// Ads that appear between two screens.
class IInterstitialAdIntegration : public IAdIntegration<InterstitialResult> {};

class IInterstitialAdIntegrationExtensions {
public:
    // `co_await ShowAdAndWait(ad, "LevelEnd");` waits until the ad is over. If there is no ad, it continues at once.
    static Engine::Until ShowAdAndWait(IInterstitialAdIntegration& interstitialAd, const std::string& placement) {
        const auto isOver = std::make_shared<bool>(false);
        interstitialAd.ShowAd(placement, [isOver](InterstitialResult) { *isOver = true; });
        return {[isOver] { return *isOver; }};
    }
};

}  // namespace Corvex::Ads
