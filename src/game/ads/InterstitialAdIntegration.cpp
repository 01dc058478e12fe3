#include "game/ads/InterstitialAdIntegration.h"

#include "game/ads/AdProvider.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Ads::AdMob {

namespace {

constexpr int firstLevel = 15;   // players see no interstitials before they reach this level

}  // namespace

bool InterstitialAdIntegration::MayShow() const {
    const UserProgress& progress = GetPlayer().GetProgress();
    return progress.GetMaxEngagedLevel() >= firstLevel && provider.MayDisturbPlayer() && !provider.IsPotentialPayer();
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
