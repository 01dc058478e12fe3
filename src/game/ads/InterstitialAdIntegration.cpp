#include "game/ads/InterstitialAdIntegration.h"

#include "game/ads/AdProvider.h"

namespace Corvex::Ads::AdMob {

bool InterstitialAdIntegration::MayShow() const {
    return provider.MayDisturbPlayer() && !provider.GetPotentialPayerInterstitialAd();
}

void InterstitialAdIntegration::ShowAd(const std::string& placement, Callback callback) {
    if (provider.GetPotentialPayerInterstitialAd()) {
        AnalyticsAdData record;
        record.SetNetwork("AdMob").SetType(Engine::ToName(type)).SetPlacement(placement);
        Fire(&AnalyticsHub::FireAdIgnoredBySmartAd, std::move(record));
    }
    FullScreenAdIntegration::ShowAd(placement, std::move(callback));
}

}  // namespace Corvex::Ads::AdMob
