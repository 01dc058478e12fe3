#pragma once

#include "game/ads/IAdProvider.h"
#include "game/ads/fake/FakeAds.h"
#include "game/analytics/hub/IAdsStart.h"

namespace Corvex::Ads::Fake {

// An ad provider for builds without an ad network, which shows placeholders instead of ads. To use it,
// replace AdProvider with FakeAdProvider in templates/DataFramework.xml.
class AdProvider : public Engine::Component, public IAdProvider, public IAdsStart {
public:
    IBannerAdIntegration& GetBanner() const override { return *banner; }
    IInterstitialAdIntegration& GetInterstitial() const override { return *interstitial; }
    IRewardedAdIntegration& GetRewarded() const override { return *rewarded; }

    Engine::Routine StartWithConsent() override;   // doesn't ask for consent, because no data leaves the game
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
