#pragma once

#include "game/ads/IAdProvider.h"
#include "game/ads/fake/FakeAds.h"
#include "game/analytics/hub/IAdsStart.h"

namespace Corvex::Ads::Fake {

// For builds without a network: as FakeAdProvider it takes the place of AdProvider in the hub's template.
class AdProvider : public Engine::Component, public IAdProvider, public IAdsStart {
public:
    IBannerAdIntegration& GetBanner() const override { return *banner; }
    IInterstitialAdIntegration& GetInterstitial() const override { return *interstitial; }
    IRewardedAdIntegration& GetRewarded() const override { return *rewarded; }

    Engine::Routine StartWithConsent() override;   // nobody learns anything of the player
    bool IsInitialized() const override { return initialized; }
    bool IsShowingFullscreenAd() const override { return interstitial->IsShowingAd() || rewarded->IsShowingAd(); }
    void UpdateSmartAds() override {}

protected:
    void OnCreate() override;

private:
    std::unique_ptr<BannerAdIntegration> banner;
    std::unique_ptr<InterstitialAdIntegration> interstitial;
    std::unique_ptr<RewardedAdIntegration> rewarded;
    bool initialized = false;
};

}  // namespace Corvex::Ads::Fake
