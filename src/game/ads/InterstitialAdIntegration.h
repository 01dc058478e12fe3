#pragma once

#include "game/ads/FullScreenAdIntegration.h"
#include "game/ads/IInterstitialAdIntegration.h"

namespace Corvex::Ads::AdMob {

// Players who have paid see none, unless they may again. Nor do those for whom the network has so little to offer that they
// look like future payers.
class InterstitialAdIntegration : public FullScreenAdIntegration<IInterstitialAdIntegration> {
public:
    explicit InterstitialAdIntegration(AdProvider& provider)
        : FullScreenAdIntegration(provider, AdType::Interstitial, InterstitialResult::FailedToShow) {}

    void ShowAd(const std::string& placement, Callback callback) override;
    void LoadSmartAd(const std::string& adUnitId, std::function<void(bool isLoaded)> callback) {
        Probe(adUnitId, std::move(callback));
    }

protected:
    bool MayShow() const override;
};

}  // namespace Corvex::Ads::AdMob
