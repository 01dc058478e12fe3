#pragma once

#include "game/ads/FullScreenAdIntegration.h"
#include "game/ads/IInterstitialAdIntegration.h"

namespace Corvex::Ads::AdMob {

// Ads between two screens. Players who have paid don't see them, unless the configuration brings the ads back. Players who are
// likely to pay soon don't see them either: see AdProvider::IsPotentialPayer().
class InterstitialAdIntegration : public FullScreenAdIntegration<IInterstitialAdIntegration> {
public:
    explicit InterstitialAdIntegration(AdProvider& provider)
        : FullScreenAdIntegration(provider, AdType::Interstitial, InterstitialResult::FailedToShow) {}

    void ShowAd(const std::string& placement, Callback callback) override;
    void LoadSmartAd(const std::string& adUnitId, std::function<void(bool hasAd)> callback) {
        Probe(adUnitId, std::move(callback));
    }

protected:
    bool MayShow() const override;
};

}  // namespace Corvex::Ads::AdMob
