#include "game/ads/InterstitialAdIntegration.h"

#include "game/ads/AdProvider.h"

namespace Corvex::Ads::AdMob {

bool InterstitialAdIntegration::MayShow() const {
    return provider.MayDisturbPlayer() && !provider.IsPotentialPayer();
}

// Players who are likely to pay soon are spared the ad: MayShow() returns false for them, so FullScreenAdIntegration refuses to
// show it. Analytics then counts an ignored ad.
void InterstitialAdIntegration::ShowAd(const std::string& placement, Callback callback) {
    if (provider.IsPotentialPayer()) {
        AnalyticsAdData record;
        record.SetNetwork("AdMob").SetType(Engine::ToName(type)).SetPlacement(placement);
        Fire(&AnalyticsHub::FireAdIgnoredBySmartAd, std::move(record));
    }
    FullScreenAdIntegration::ShowAd(placement, std::move(callback));
}

}  // namespace Corvex::Ads::AdMob
