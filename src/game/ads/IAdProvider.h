#pragma once

#include "engine/core/Event.h"

namespace Corvex::Ads {

class IBannerAdIntegration;
class IInterstitialAdIntegration;
class IRewardedAdIntegration;

// Provides ads. For each type, one ad is loaded in advance.
class IAdProvider {
public:
    virtual ~IAdProvider() = default;

    virtual IBannerAdIntegration& GetBanner() const = 0;
    virtual IInterstitialAdIntegration& GetInterstitial() const = 0;
    virtual IRewardedAdIntegration& GetRewarded() const = 0;

    virtual bool IsInitialized() const = 0;
    virtual bool IsShowingFullscreenAd() const = 0;
    Engine::Event<bool> showingFullscreenAdChanged;

    // Call this when the player's progress or the configuration has changed.
    virtual void UpdateSmartAds() = 0;
};

}  // namespace Corvex::Ads
