#pragma once

#include <functional>
#include <string>

#include "engine/scene/Routine.h"

namespace Corvex::Ads {

enum class InterstitialResult { NotAllowed, NotLoaded, Closed, TimedOut, FailedToShow };

// Ads between two screens. Loading them is still to come.
class IInterstitialAdIntegration {
public:
    virtual ~IInterstitialAdIntegration() = default;
    virtual void ShowAd(const std::string& placement, std::function<void(InterstitialResult)> callback) = 0;
};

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
