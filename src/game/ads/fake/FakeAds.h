#pragma once

#include "engine/scene/Component.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/ads/IRewardedAdIntegration.h"

// Placeholders for ads, which work without an ad network. LoadAd() always succeeds at once.
namespace Corvex::Ads::Fake {

template <class Interface>
class AdIntegration : public Interface {
public:
    using Result = typename Interface::Result;
    using Callback = typename Interface::Callback;

    bool AllowShow() const override;   // by default, players who have paid only see rewarded ads
    bool IsLoading() const override { return false; }
    bool IsLoaded() const override { return isLoaded; }
    bool IsShowingAd() const override { return isShowing; }

    void LoadAd() override {
        if (!std::exchange(isLoaded, true)) this->adLoaded();
    }
    void DestroyLoadedAds() override { isLoaded = false; }

protected:
    bool BeginOrRefuse(const Callback& callback);   // if the ad can't be shown, calls the callback with the reason
    void ForgetAd();   // call this when the ad is over, or isn't needed any more

private:
    bool isLoaded = false, isShowing = false;
};

// A placeholder for an ad that covers the screen. It is a popup in which the player can choose whether they earn the reward.
template <class Interface>
class FullScreenAd : public AdIntegration<Interface> {
public:
    explicit FullScreenAd(const Engine::Component& owner) : owner(owner) {}
    void ShowAd(const std::string& placement, typename Interface::Callback callback) override;

private:
    const Engine::Component& owner;   // if the owner is destroyed, callbacks are no longer called
};

class InterstitialAdIntegration : public FullScreenAd<IInterstitialAdIntegration> {
    using FullScreenAd::FullScreenAd;
};

class RewardedAdIntegration : public FullScreenAd<IRewardedAdIntegration> {
    using FullScreenAd::FullScreenAd;
    void ReportButtonShown(AdPlacement, RewardedVideoType) override {}
    void ReportButtonClick(AdPlacement, RewardedVideoType) override {}
};

class BannerAdIntegration : public AdIntegration<IBannerAdIntegration> {
public:
    ~BannerAdIntegration() override;

    void ShowAd(const std::string& placement, Callback newCallback) override;
    void Show() override { SetVisible(true); }
    void Hide() override { SetVisible(false); }
    void Destroy() override;
    void DestroyLoadedAds() override;

    bool IsAvailable() const override { return IsShowingAd(); }
    Engine::Rect GetRect() const override;

private:
    void SetVisible(bool isVisible);

    Engine::Handle<Engine::SceneObject> strip;
    Callback callback;
};

}  // namespace Corvex::Ads::Fake
