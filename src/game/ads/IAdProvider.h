#pragma once

#include "engine/core/Event.h"

namespace Corvex::Ads {

class IBannerAdIntegration;
class IInterstitialAdIntegration;
class IRewardedAdIntegration;

// Where ads come from: one that is ready at a time, of each kind.
class IAdProvider {
public:
    virtual ~IAdProvider() = default;

    virtual IBannerAdIntegration& GetBanner() const = 0;
    virtual IInterstitialAdIntegration& GetInterstitial() const = 0;
    virtual IRewardedAdIntegration& GetRewarded() const = 0;

    virtual bool IsInitialized() const = 0;
    virtual bool IsShowingFullscreenAd() const = 0;
    Engine::Event<bool> showingFullscreenAdChanged;

    virtual void UpdateSmartAds() = 0;   // when the player's progress or the configuration has changed
};

}  // namespace Corvex::Ads
