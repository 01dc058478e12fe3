#pragma once

namespace Corvex::Ads {

class IBannerAdIntegration;
class IInterstitialAdIntegration;
class IRewardedAdIntegration;

// Where ads come from. Each kind may be missing.
class IAdProvider {
public:
    virtual ~IAdProvider() = default;
    virtual IBannerAdIntegration* GetBanner() const = 0;
    virtual IInterstitialAdIntegration* GetInterstitial() const = 0;
    virtual IRewardedAdIntegration* GetRewarded() const = 0;
};

}  // namespace Corvex::Ads
