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

// Starts the ads service, tells it what the player has consented to, and keeps an ad of each type ready.
class AdProvider : public Engine::Component, public IAdProvider, public IAdsStart {
public:
    AdProvider();
    ~AdProvider() override;

    IBannerAdIntegration& GetBanner() const override;
    IInterstitialAdIntegration& GetInterstitial() const override;
    IRewardedAdIntegration& GetRewarded() const override;

    Engine::Routine StartWithConsent() override;
    bool IsInitialized() const override { return initialized; }
    bool IsShowingFullscreenAd() const override;

    // Whether the player may see ads that they didn't ask for. Players who have paid don't
    // see them, unless the configuration brings the ads back.
    bool MayDisturbPlayer() const;

    // True if the player is likely to pay for something soon, so they shouldn't see ads. The game
    // assumes this if the special ad unit from the SmartAd configuration has no ad for the player.
    bool IsPotentialPayer() const { return isPotentialPayer; }
    void UpdateSmartAds() override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    struct ConsentChoices {
        bool allowsPersonalizedAds;   // whether ads may be chosen for the player's interests
        bool allowsDataSharing;       // whether other companies may get the player's data
        bool operator==(const ConsentChoices&) const = default;
    };

    void StartService();
    void OnInitialized();
    void OnPayerChanged();
    void WatchConsent();
    static ConsentChoices GetConsentChoices();
    void SendConsent();
    static void SendPrivacyFlags(const ConsentChoices& choices);

    std::shared_ptr<BannerAdIntegration> banner;
    std::shared_ptr<InterstitialAdIntegration> interstitial;
    std::shared_ptr<RewardedAdIntegration> rewarded;
    bool initialized = false;
    std::optional<ConsentChoices> sentChoices;   // the player's choices that were last sent to the ad networks
    std::optional<std::string> smartAdId;        // ID of the last SmartAd that the game has tried to check
    bool isPotentialPayer = false;
};

}  // namespace Corvex::Ads::AdMob
