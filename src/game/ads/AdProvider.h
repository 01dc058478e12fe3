#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/scene/Component.h"
#include "game/ads/IAdProvider.h"
#include "game/analytics/hub/IAdsStart.h"

namespace Corvex::Ads::AdMob {

class BannerAdIntegration;
class InterstitialAdIntegration;
class RewardedAdIntegration;

// Starts the ads service with what the player allows it to know, and keeps an ad of each kind ready.
class AdProvider : public Engine::Component, public IAdProvider, public IAdsStart {
public:
    AdProvider();
    ~AdProvider() override;

    IBannerAdIntegration& GetBanner() const override;
    IInterstitialAdIntegration& GetInterstitial() const override;
    IRewardedAdIntegration& GetRewarded() const override;

    Engine::Routine StartWithConsent() override;
    void Initialize();   // again only if there was no answer
    bool IsInitialized() const override { return initialized; }
    bool IsShowingFullscreenAd() const override;

    // Whether the player sees ads that he didn't ask for: payers don't, unless theirs may come back.
    bool MayDisturbPlayer() const;

    // The network has no ad in a unit that only expensive players miss: he may buy something, and is left alone.
    bool GetPotentialPayerInterstitialAd() const { return potentialPayerInterstitialAd; }
    void UpdateSmartAds() override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void TellConsent();
    void OnInitialized();
    void ProbeSmartAd();

    std::shared_ptr<BannerAdIntegration> banner;
    std::shared_ptr<InterstitialAdIntegration> interstitial;
    std::shared_ptr<RewardedAdIntegration> rewarded;
    bool initialized = false;
    double nextStartAt = 0;                      // when a network that hasn't answered is asked again
    std::optional<std::pair<bool, bool>> told;   // what the networks know of the player's consent, and whether data is shared
    std::optional<std::string> smartAdId; // that was asked for last
    bool potentialPayerInterstitialAd = false;
};

}  // namespace Corvex::Ads::AdMob
