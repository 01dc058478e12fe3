#pragma once

#include "engine/scene/Component.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/analytics/hub/IAdsStart.h"

// An ad provider for builds without ads. Every request for an ad is answered with NotAllowed.
namespace Corvex::Ads::None {

template <class Interface>
class AdIntegration : public Interface {
public:
    bool AllowShow() const override { return false; }
    bool IsLoading() const override { return false; }
    bool IsLoaded() const override { return false; }
    bool IsShowingAd() const override { return false; }
    void ShowAd(const std::string&, typename Interface::Callback callback) override {
        if (callback) callback(Interface::Result::NotAllowed);
    }
    void LoadAd() override {}
    void DestroyLoadedAds() override {}
};

class BannerAdIntegration : public AdIntegration<IBannerAdIntegration> {
    void Show() override {}
    void Hide() override {}
    void Destroy() override {}
    bool IsAvailable() const override { return false; }
    Engine::Rect GetRect() const override { return {}; }
};

class RewardedAdIntegration : public AdIntegration<IRewardedAdIntegration> {
    void ReportButtonShown(AdPlacement, RewardedVideoType) override {}
    void ReportButtonClick(AdPlacement, RewardedVideoType) override {}
};

// To use this class, replace AdProvider with NoAdProvider in templates/DataFramework.xml.
class AdProvider : public Engine::Component, public IAdProvider, public IAdsStart {
public:
    IBannerAdIntegration& GetBanner() const override { return banner; }
    IInterstitialAdIntegration& GetInterstitial() const override { return interstitial; }
    IRewardedAdIntegration& GetRewarded() const override { return rewarded; }

    Engine::Routine StartWithConsent() override { co_return; }
    bool IsInitialized() const override { return true; }
    bool IsShowingFullscreenAd() const override { return false; }
    void UpdateSmartAds() override {}

private:
    mutable BannerAdIntegration banner;
    mutable AdIntegration<IInterstitialAdIntegration> interstitial;
    mutable RewardedAdIntegration rewarded;
};

}  // namespace Corvex::Ads::None
